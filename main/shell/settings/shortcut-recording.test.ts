import { BrowserWindow, globalShortcut } from 'electron';
import { afterEach, expect, it } from 'vitest';
import { followShortcutRecording } from './shortcut-recording';

afterEach(() => BrowserWindow.getAllWindows().forEach((window) => window.destroy()));

it.each(['destroyed', 'did-navigate'])('takes the shortcuts up again after "%s"', (end) => {
  const { webContents: page } = new BrowserWindow({ show: false });
  followShortcutRecording(page, true);
  expect(globalShortcut.isSuspended()).toBe(true);
  page.emit(end);
  expect(globalShortcut.isSuspended()).toBe(false);
});
