import { globalShortcut, type WebContents } from 'electron';

const resume = (): void => globalShortcut.setSuspended(false);

/** While a page waits for new keys, the app's own shortcuts are keys like all others. */
export function followShortcutRecording(page: WebContents, isRecording: boolean): void {
  globalShortcut.setSuspended(isRecording);
  page.off('destroyed', resume);
  if (isRecording) page.once('destroyed', resume);
}
