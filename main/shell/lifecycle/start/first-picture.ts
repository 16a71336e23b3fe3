import { withinTime } from '@main/shared/time-limit';
import { app } from 'electron';

/** A window that shows nothing by then must not keep the rest of the start waiting. */
const LIMIT_MS = 2000;

/** The first picture is of an empty window, and the person's own data comes right after it. */
const OWN_DATA_MS = 500;

/**
 * Settles when the first window to be created shows something of the person's. What the window doesn't need
 * waits for that, since all of it takes the processor from the page. To be called before there is a window.
 */
export async function firstPicture(): Promise<void> {
  const isThere = new Promise<void>((resolve) => {
    app.once('browser-window-created', (_event, window) => {
      window.once('ready-to-show', () => setTimeout(resolve, OWN_DATA_MS));
    });
  });
  await withinTime(isThere, LIMIT_MS);
}
