import type { LiveTimer } from '@common/timers/records';
import { BrowserWindow } from 'electron';
import { once } from 'node:events';
import { expect, it, onTestFinished, vi } from 'vitest';
import { TaskWindows } from './task-windows';
import { provideAppFolder, testHost } from './testing';

it.each<[string, (windows: TaskWindows, opener: BrowserWindow) => BrowserWindow | null, boolean]>([
  [
    'has chosen a task, but not the one with Ctrl that sends the form',
    (windows, { webContents }) => {
      windows.openSelectTask(webContents, null);
      const { window } = windows.selectTask;
      windows.giveSelectedTask({ id: 1, content: 'Plan the week' });
      return window;
    },
    true,
  ],
  [
    'has logged a timer’s time, also with Ctrl',
    (windows) => {
      windows.openLogTime({ _id: '1' } as LiveTimer);
      const { window } = windows.logTime;
      windows.logTime.close();
      return window;
    },
    false,
  ],
])('drops more of an impatient Enter that %s', async (_name, openAndClose, takesControl) => {
  provideAppFolder();
  const opener = new BrowserWindow();
  const windows = new TaskWindows({ ...testHost, timerAppWindow: opener }, { window: null });
  onTestFinished(() => {
    vi.useRealTimers();
    opener.destroy();
  });
  const arrives = (press: object): boolean => {
    const preventDefault = vi.fn();
    opener.webContents.emit('before-input-event', { preventDefault }, press);
    return preventDefault.mock.calls.length === 0;
  };

  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await once(openAndClose(windows, opener) ?? opener, 'closed');
  expect(arrives({ key: 'Enter', control: true })).toBe(takesControl);
  for (let presses = 0; presses < 3; presses += 1) {
    expect(arrives({ key: 'Enter' })).toBe(false);
    vi.advanceTimersByTime(300);
  }
  vi.advanceTimersByTime(200);
  expect(arrives({ key: 'Enter' })).toBe(true);
});
