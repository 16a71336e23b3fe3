import { app, BrowserWindow } from 'electron';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { SmallWindowsHost } from './small-windows';
import { TaskWindows } from './task-windows';

const host = {
  platformString: 'linux',
  primaryWindow: () => null,
  getWindowIconPath: () => '',
  getWindowBackgroundColor: () => '#ffffff',
  setupWindowCSP: () => undefined,
} as unknown as SmallWindowsHost;

it('drops a second Enter, just after a first one has chosen a task', async () => {
  const appFolder = mkdtempSync(path.join(tmpdir(), 'task-windows-'));
  mkdirSync(path.join(appFolder, 'preload'));
  writeFileSync(path.join(appFolder, 'preload/page.cjs'), '');
  vi.spyOn(app, 'getAppPath').mockReturnValue(appFolder);
  const opener = new BrowserWindow();
  const windows = new TaskWindows(host, { window: null });
  onTestFinished(() => {
    vi.useRealTimers();
    opener.destroy();
    rmSync(appFolder, { recursive: true });
  });
  const arrives = (press: object): boolean => {
    const preventDefault = vi.fn();
    opener.webContents.emit('before-input-event', { preventDefault }, press);
    return preventDefault.mock.calls.length === 0;
  };

  windows.openSelectTask(opener.webContents, null);
  const closed = once(windows.selectTask.window ?? opener, 'closed');
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  windows.giveSelectedTask({ id: 1, content: 'Plan the week' });
  await closed;
  expect(arrives({ key: 'Enter' })).toBe(false);
  expect(arrives({ key: 'Enter', control: true })).toBe(true);
  vi.advanceTimersByTime(500);
  expect(arrives({ key: 'Enter' })).toBe(true);
});
