import { listen, sendToPage } from '@main/shared/registration';
import { withinTime } from '@main/shared/time-limit';
import type { BrowserWindow, WebContents } from 'electron';
import type { RunningApp } from '../running-app';

/** For all pages together. */
const PAGES_LIMIT_MS = 2000;

/** Windows whose pages hold what somebody typed or timed, by the names that the log gives them. */
export type WindowsToSave = Record<string, BrowserWindow | null>;

/**
 * Has pages save before they are closed. Each answers once it has, or when it has nothing to save; a
 * page that has ended needs no waiting for.
 */
export function createPageSaving({ logger }: Pick<RunningApp, 'logger'>) {
  const waiting = new Map<WebContents, () => void>();
  listen('graceful-shutdown-complete', ({ sender }) => waiting.get(sender)?.());

  function save(name: string, page: WebContents): Promise<void> {
    logger.log('INFO', 'Cleanup', `Sending graceful-shutdown signal to ${name} window`);
    return new Promise((resolve) => {
      const finish = (): void => {
        waiting.delete(page);
        resolve();
      };
      waiting.set(page, finish);
      page.once('destroyed', finish);
      page.once('render-process-gone', finish);
      sendToPage(page, 'graceful-shutdown');
    });
  }

  return async function savePages(windows: WindowsToSave): Promise<void> {
    // A page that is still loading has nothing yet, and couldn't answer.
    const open = Object.entries(windows).flatMap(([name, window]) =>
      window && !window.webContents.isLoadingMainFrame() ? { name, page: window.webContents } : [],
    );
    if (open.length === 0) return;
    const saved = Promise.all(open.map(({ name, page }) => save(name, page)));
    const isInTime = (await withinTime(saved, PAGES_LIMIT_MS)) === 'finished';
    const silent = open.filter(({ page }) => waiting.has(page)).map(({ name }) => name);
    logger.log(isInTime ? 'INFO' : 'WARN', 'Cleanup', 'Graceful shutdown finished', {
      outcome: isInTime ? 'acknowledged' : 'timed-out',
      ...(isInTime ? {} : { silent }),
    });
  };
}
