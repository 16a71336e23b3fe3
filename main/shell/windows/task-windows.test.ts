import { BrowserWindow } from 'electron';
import { once } from 'node:events';
import { expect, it, onTestFinished, vi } from 'vitest';
import { TaskWindows } from './task-windows';
import { provideAppFolder, testHost } from './testing';

it('drops a second Enter, just after a first one has chosen a task', async () => {
  provideAppFolder();
  const opener = new BrowserWindow();
  const windows = new TaskWindows(testHost, { window: null });
  onTestFinished(() => {
    vi.useRealTimers();
    opener.destroy();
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
