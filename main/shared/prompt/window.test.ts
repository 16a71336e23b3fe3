import { app, BrowserWindow, screen } from 'electron';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { completePrompt } from './content';
import { PromptWindow } from './window';

let appFolder: string;

beforeEach(() => {
  vi.useFakeTimers();
  // A window reads its preload script as it is made.
  appFolder = mkdtempSync(path.join(tmpdir(), 'prompt-'));
  mkdirSync(path.join(appFolder, 'preload'));
  writeFileSync(path.join(appFolder, 'preload/page.cjs'), '');
  vi.spyOn(app, 'getAppPath').mockReturnValue(appFolder);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(appFolder, { recursive: true, force: true });
  // A window takes its prompt along.
  for (const window of BrowserWindow.getAllWindows()) if (!window.isDestroyed()) window.destroy();
});

function open(parent: BrowserWindow | null = null, mayAppear?: () => Promise<boolean>) {
  const onAnswer = vi.fn();
  const content = completePrompt({ title: 'Title', buttons: [{ label: 'Yes' }, { label: 'No' }] });
  const prompt = new PromptWindow({
    content,
    parent,
    prepareWindow: () => {},
    onAnswer,
    mayAppear,
  });
  const window = BrowserWindow.getAllWindows().find((candidate) => candidate !== parent);
  if (!window) throw new Error('No window was made');
  return { prompt, window, onAnswer };
}

it('shows itself at the height that its page tells, over its parent', () => {
  const parent = new BrowserWindow({ x: 100, y: 100, width: 800, height: 600 });
  const { prompt, window } = open(parent);
  expect(window.isVisible()).toBe(false);
  prompt.place(199.2);
  expect(window.isVisible()).toBe(true);
  expect(window.getBounds()).toEqual({ x: 280, y: 300, width: 440, height: 200 });
  prompt.place(900);
  expect(window.getBounds().height).toBe(640);
  expect(window.isAlwaysOnTop()).toBe(false);
});

it('shows itself in the middle of the screen when its page keeps silent', () => {
  const { window } = open();
  vi.advanceTimersByTime(5000);
  const { workArea } = screen.getPrimaryDisplay();
  const { x, y, width, height } = window.getBounds();
  expect(window.isVisible()).toBe(true);
  expect(window.isAlwaysOnTop()).toBe(true);
  expect([width, height]).toEqual([440, 200]);
  expect(Math.abs(x + 220 - (workArea.x + workArea.width / 2))).toBeLessThan(1);
  expect(Math.abs(y + 100 - (workArea.y + workArea.height / 2))).toBeLessThan(1);
});

it('takes a closed window as cancelled', () => {
  const { window, onAnswer } = open();
  window.destroy();
  expect(onAnswer).toHaveBeenCalledWith(1);
});

it('appears only when it may, unless somebody asks for it', async () => {
  let settle = (_may: boolean): void => {};
  const mayAppear = () => new Promise<boolean>((resolve) => (settle = resolve));
  const first = open(null, mayAppear);
  first.prompt.place(200);
  expect(first.window.isVisible()).toBe(false);
  settle(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(first.window.isVisible()).toBe(true);
  first.window.destroy();

  const second = open(null, mayAppear);
  second.prompt.place(200);
  second.prompt.bringForward();
  expect(second.window.isVisible()).toBe(true);
});
