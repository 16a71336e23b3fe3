import { BrowserWindow, clipboard } from 'electron';
import { once } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { keepKeys } from './keys-on-the-way';

let before: BrowserWindow;
let note: BrowserWindow;

beforeEach(() => {
  vi.useFakeTimers();
  before = new BrowserWindow();
  note = new BrowserWindow({ show: false });
  before.focus();
});

afterEach(() => {
  vi.useRealTimers();
  BrowserWindow.getAllWindows().forEach((window) => window.destroy());
});

/** Answers whether the page gets it. */
function press({ webContents }: BrowserWindow, key: string, { control = false } = {}): boolean {
  const preventDefault = vi.fn();
  const input = { type: 'keyDown', key, control, alt: false, meta: false };
  webContents.emit('before-input-event', { preventDefault }, input);
  return preventDefault.mock.calls.length === 0;
}

it('has no key overtake those before it, however late the window comes', async () => {
  const typed = vi.spyOn(note.webContents, 'executeJavaScript').mockResolvedValue(undefined);
  const typeKept = keepKeys(note);
  press(before, 'a');
  vi.advanceTimersByTime(3000);
  press(before, 'b');
  note.show();
  note.focus();
  const end = typeKept(note);
  press(note, 'c');
  await end;
  expect(typed.mock.calls.flat()).toEqual(['typeEarlyKeys(["a","b"])', 'typeEarlyKeys(["c"])']);
});

it('goes on where the keyboard is with Escape, without the window', async () => {
  const closed = once(note, 'closed');
  keepKeys(note);
  expect(press(before, 'Escape')).toBe(false);
  expect(press(before, 'a')).toBe(true);
  await closed;
});

it('leaves the others their keys while a window that is shown takes none', async () => {
  vi.spyOn(note.webContents, 'executeJavaScript').mockReturnValue(new Promise(() => {}));
  const typeKept = keepKeys(note);
  press(before, 'a');
  note.show();
  note.focus();
  void typeKept(note);
  await vi.advanceTimersByTimeAsync(5000);
  before.focus();
  expect(press(before, 'b')).toBe(true);
});

it('leaves the window its keys when the program that was copied from never hands the text over', async () => {
  vi.spyOn(clipboard, 'readText').mockReturnValue(new Promise(() => {}));
  vi.spyOn(note.webContents, 'executeJavaScript').mockResolvedValue(undefined);
  const typeKept = keepKeys(note);
  press(before, 'v', { control: true });
  note.show();
  note.focus();
  void typeKept(note);
  await vi.advanceTimersByTimeAsync(5000);
  expect(press(note, 'a')).toBe(true);
});

it('leaves the keys to whoever turns to another window meanwhile', () => {
  const other = new BrowserWindow();
  before.focus();
  keepKeys(note);
  expect(press(before, 'a')).toBe(false);
  other.focus();
  expect(press(other, 'b')).toBe(true);
});
