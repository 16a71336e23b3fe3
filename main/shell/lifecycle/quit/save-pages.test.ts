import { BrowserWindow, ipcMain } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import type { Logger } from '@main/shared/logger';
import { createPageSaving } from './save-pages';

vi.mock('@main/shared/registration', () => ({
  listen: (channel: string, listener: (event: object) => void) => ipcMain.on(channel, listener),
  sendToPage: (page: Electron.WebContents, channel: string) => page.send(channel),
}));

afterEach(() => {
  vi.useRealTimers();
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});

it('waits two seconds for all pages together, and names those that kept silent', async () => {
  vi.useFakeTimers();
  const log = vi.fn();
  const savePages = createPageSaving({ logger: { log } as unknown as Logger });
  const [timer, notepad, settings, stillLoading] = Array.from({ length: 4 }, () => {
    const window = new BrowserWindow({ show: false });
    vi.spyOn(window.webContents, 'send').mockReturnValue();
    return window;
  });
  if (!timer || !notepad || !settings || !stillLoading) throw new Error('No windows');
  vi.spyOn(stillLoading.webContents, 'isLoadingMainFrame').mockReturnValue(true);

  const isSaved = vi.fn();
  const saved = savePages({ timer, notepad, settings, stillLoading, 'not open': null }).then(
    isSaved,
  );
  const answer = ({ webContents: sender }: BrowserWindow) =>
    ipcMain.emit('graceful-shutdown-complete', { sender });
  // One page's word doesn't count for the others, however often it comes.
  answer(timer);
  answer(timer);
  settings.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  await vi.advanceTimersByTimeAsync(1999);
  expect(isSaved).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await saved;
  expect(notepad.webContents.send).toHaveBeenCalledWith('graceful-shutdown');
  const outcome = { outcome: 'timed-out', silent: ['notepad'] };
  expect(log).toHaveBeenLastCalledWith('WARN', 'Cleanup', 'Graceful shutdown finished', outcome);
});
