import { BrowserWindow, webContents, type WebContents } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AddAccountDialog } from './add-account-dialog';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

function openDialog(): { dialog: AddAccountDialog; page: WebContents } {
  const dialog = new AddAccountDialog({
    accountUuid: 'a-new-account',
    parent: new BrowserWindow(),
    backgroundColor: '#ffffff',
    switchToBrowser: null,
  });
  const page = webContents.getAllWebContents().at(-1);
  if (!page || page === dialog.window.webContents) throw new Error('No page to sign in on');
  return { dialog, page };
}

it.each<[string, (page: WebContents) => void]>([
  ['arrives', (page) => page.emit('dom-ready', {})],
  [
    'goes on to the site',
    (page) =>
      page.emit('did-start-navigation', {
        url: 'https://acme.lumivane.example/',
        isMainFrame: true,
      }),
  ],
])('leaves its closed window alone when the sign-in page still %s', async (_what, tell) => {
  const { dialog, page } = openDialog();
  const signedIn = dialog.untilSignedIn();
  dialog.window.destroy();
  expect(page.isDestroyed()).toBe(false);
  expect(() => {
    tell(page);
    vi.runAllTimers();
  }).not.toThrow();
  expect(await signedIn).toBeNull();
});
