import { BrowserWindow } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { AppWindows } from './app-windows';
import { provideAppFolder, testHost } from './testing';

it('leaves the keyboard to the other app however often an update is offered', async () => {
  provideAppFolder();
  const windows = new AppWindows(testHost);
  onTestFinished(() => windows.update.window?.destroy());

  windows.showUpdate({ unasked: 'inactive' });
  await vi.waitFor(() => expect(windows.update.window?.isVisible()).toBe(true), { timeout: 5000 });
  windows.showUpdate({ unasked: 'inactive' });
  expect(BrowserWindow.getFocusedWindow()).toBeNull();
});
