import { globalShortcut, type WebContents } from 'electron';

const resume = (): void => globalShortcut.setSuspended(false);

/**
 * While a page waits for new keys, the app's own shortcuts are keys like all others. A page that ends, or
 * is loaded anew, waits no more.
 */
export function followShortcutRecording(page: WebContents, isRecording: boolean): void {
  globalShortcut.setSuspended(isRecording);
  page.off('destroyed', resume);
  page.off('did-navigate', resume);
  if (!isRecording) return;
  page.once('destroyed', resume);
  page.once('did-navigate', resume);
}
