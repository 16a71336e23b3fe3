import { app, type WebContents } from 'electron';

/** A page that ends twice within this time would go on ending. */
const AGAIN_MS = 30_000;

interface PageRevival {
  load: () => void;
  /** Puts the end on record. */
  note: (end: { reason: string }) => void;
}

/** A main window would stay empty when its page's process ends, so the page is loaded again. */
export function reviveEndedPage(page: WebContents, { load, note }: PageRevival): void {
  let lastEnd = -Infinity;
  page.on('render-process-gone', (_event, { reason }) => {
    note({ reason });
    const isFirst = Date.now() - lastEnd > AGAIN_MS;
    lastEnd = Date.now();
    if (isFirst && !app.mustQuit && !page.isDestroyed()) load();
  });
}
