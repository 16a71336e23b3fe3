import { BrowserWindow, ipcMain } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import type { Logger } from '@main/shared/logger';
import { localPageAddress } from '@main/shared/windows/local-page';
import { createPageSaving } from './save-pages';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

afterEach(() => {
  vi.useRealTimers();
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});

/** A page that stands at the address, and what the app hears from it. */
function openPage(address: string) {
  const { webContents: page } = new BrowserWindow({ show: false });
  vi.spyOn(page, 'send').mockReturnValue();
  vi.spyOn(page, 'getURL').mockImplementation(() => address);
  const say = (channel: string) =>
    ipcMain.emit(channel, { sender: page, senderFrame: { url: address, parent: null } });
  return {
    page,
    join: () => say('graceful-shutdown-join'),
    answer: () => say('graceful-shutdown-complete'),
    goTo: (next: string) => (address = next),
  };
}

it('waits two seconds for all pages that joined, and names those that kept silent', async () => {
  vi.useFakeTimers();
  const log = vi.fn();
  const { savePages } = createPageSaving({ logger: { log } as unknown as Logger });
  const timer = openPage(localPageAddress('index'));
  const notepad = openPage(localPageAddress('notepad-window'));
  const settings = openPage(localPageAddress('settings-window'));
  const loading = openPage(localPageAddress('log-time-window'));
  const tab = openPage(localPageAddress('time-assistant-window'));
  const withoutWork = openPage(localPageAddress('send-feedback-window'));
  const replaced = openPage(localPageAddress('settings-window'));
  for (const page of [timer, notepad, notepad, settings, loading, tab, replaced]) page.join();
  replaced.page.emit('did-navigate');
  vi.spyOn(loading.page, 'isLoadingMainFrame').mockReturnValue(true);
  tab.goTo('https://acme.lumivane.example/');

  const isSaved = vi.fn();
  const saved = savePages().then(isSaved);
  // One page's word doesn't count for the others, however often it comes.
  timer.answer();
  timer.answer();
  settings.page.emit('render-process-gone', {}, { reason: 'crashed' });
  await vi.advanceTimersByTimeAsync(1999);
  expect(isSaved).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await saved;
  expect(notepad.page.send).toHaveBeenCalledExactlyOnceWith('graceful-shutdown');
  for (const { page } of [loading, tab, replaced, withoutWork])
    expect(page.send).not.toHaveBeenCalled();
  const outcome = { outcome: 'timed-out', silent: ['notepad'] };
  expect(log).toHaveBeenLastCalledWith('WARN', 'Cleanup', 'Graceful shutdown finished', outcome);
});
