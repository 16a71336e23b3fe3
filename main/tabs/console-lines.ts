import type { WebContents, WebFrameMain } from 'electron';

/**
 * Hears the console lines by which our scripts in a page report. The marker begins them. Whatever
 * runs in the page or in one of its frames can write them too. A frame that goes away may be missing.
 */
export function onConsoleLine(
  page: WebContents,
  marker: string,
  listener: (rest: string, frame: WebFrameMain | null) => void,
): void {
  page.on('console-message', ({ message, frame }) => {
    if (typeof message === 'string' && message.startsWith(marker)) {
      listener(message.slice(marker.length), frame);
    }
  });
}
