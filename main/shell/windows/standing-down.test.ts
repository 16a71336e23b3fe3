import { BrowserWindow } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { standDownFor } from './standing-down';

it('brings back on top only what stood down, not the window that it did so for', () => {
  const [editor, timer] = [new BrowserWindow(), new BrowserWindow({ alwaysOnTop: true })];
  onTestFinished(() => [editor, timer].forEach((window) => window.destroy()));
  editor.focus();
  // As Windows needs it, to get to the front.
  editor.setAlwaysOnTop(true);
  standDownFor(editor, 'left');
  editor.setAlwaysOnTop(false);
  expect(timer.isAlwaysOnTop()).toBe(false);
  timer.focus();
  expect([editor, timer].map((window) => window.isAlwaysOnTop())).toEqual([false, true]);
});

it('brings back on top what stood down for a window that was refused the keyboard', async () => {
  const [editor, timer] = [
    new BrowserWindow({ show: false }),
    new BrowserWindow({ alwaysOnTop: true }),
  ];
  onTestFinished(() => [editor, timer].forEach((window) => window.destroy()));
  standDownFor(editor, 'left');
  editor.showInactive();
  expect(timer.isAlwaysOnTop()).toBe(false);
  await vi.waitFor(() => expect(timer.isAlwaysOnTop()).toBe(true), { timeout: 5000 });
});
