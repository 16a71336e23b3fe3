import { followModalEnds } from '@main/shared/windows/stand';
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

it('gives the keyboard back to who typed when an update was offered again', async () => {
  provideAppFolder();
  followModalEnds();
  const windows = new AppWindows(testHost);
  windows.showUpdate({});
  await vi.waitFor(() => expect(windows.update.window?.isVisible()).toBe(true), { timeout: 5000 });
  const [notepad, timer] = [new BrowserWindow(), new BrowserWindow()];
  onTestFinished(() => [notepad, timer].forEach((window) => window.destroy()));
  notepad.focus();
  // By itself the system would choose the upper one.
  timer.moveTop();
  windows.showUpdate({ unasked: 'active' });
  expect(windows.update.window?.isFocused()).toBe(true);
  windows.update.close();
  await vi.waitFor(() => expect(notepad.isFocused()).toBe(true));
});
