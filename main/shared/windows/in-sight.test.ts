import { runControl } from '@dev/desktop/controls';
import { stackedWindows } from '@dev/desktop/electron/core/windows/window-stack';
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import {
  awaitFiles,
  followKeyboard,
  followPlaceInUse,
  hiddenShare,
  raiseBeside,
  setOnTop,
  standAsGround,
  whileAsking,
} from './in-sight';
import { comeBetween, endWindow, followModalEnds } from './stand';

followModalEnds();
followKeyboard();

afterEach(() => {
  // A window takes its question along.
  for (const window of BrowserWindow.getAllWindows()) if (!window.isDestroyed()) window.destroy();
});

const note = { x: 100, y: 0, width: 900, height: 800, alwaysOnTop: true };
const small = { x: 200, y: 100, width: 400, height: 200 };

const open = (options: BrowserWindowConstructorOptions): BrowserWindow =>
  new BrowserWindow(options);
const above = (): unknown =>
  stackedWindows()
    .filter((window) => window.isVisible())
    .at(-1);
const lookElsewhere = (): Promise<unknown> => runControl('focusOtherApp', []);
const settled = (): Promise<void> => new Promise((resolve) => void setImmediate(resolve));

it('shows whoever has the keyboard above what is kept on top, until that is left', async () => {
  const tabs = open({ x: 0, y: 0, width: 1000, height: 800 });
  standAsGround(tabs);
  const notepad = open(note);
  tabs.focus();
  expect(above()).toBe(notepad);

  const editor = open(small);
  expect([above(), notepad.isAlwaysOnTop()]).toEqual([editor, false]);
  tabs.focus();
  expect([above(), notepad.isAlwaysOnTop()]).toEqual([notepad, true]);

  editor.focus();
  await lookElsewhere();
  await vi.waitFor(() => expect(notepad.isAlwaysOnTop()).toBe(true));
});

it('shows what is used in the tabs above the note that would cover it, until that is left', async () => {
  const tabs = open({});
  let place: typeof small | null = null;
  standAsGround(tabs, () => place);
  const [notepad, timer] = [open(note), open({ ...note, x: 610 })];
  const use = async (next: typeof place): Promise<unknown> => {
    place = next;
    followPlaceInUse();
    await settled();
    return [above(), notepad.isAlwaysOnTop(), timer.isAlwaysOnTop()];
  };
  tabs.focus();
  expect(await use(small)).toEqual([timer, false, true]);
  expect(await use(null)).toEqual([notepad, true, true]);
  await use(small);
  timer.focus();
  expect(notepad.isAlwaysOnTop()).toBe(true);
});

it('puts the notes back on top as they lay', () => {
  const [tabs, notepad, , editor] = [open({}), open(note), open(note), open(small)];
  standAsGround(tabs);
  notepad.focus();
  editor.focus();
  tabs.focus();
  expect(above()).toBe(notepad);
});

it('leaves a note on top that hides a part of a main window, or the edge of a question', () => {
  const notepad = open(note);
  const timer = open({ x: 700, y: 100, width: 800, height: 600 });
  expect(above()).toBe(notepad);
  const edge = open({ ...small, x: 990, parent: timer, modal: true });
  expect([above(), notepad.isAlwaysOnTop()]).toEqual([notepad, true]);
  edge.destroy();
  const question = open({ ...small, x: 900, parent: timer, modal: true });
  expect([above(), notepad.isAlwaysOnTop()]).toEqual([question, false]);
});

it('puts a window on top when that is wished, but not over the one in which somebody works', () => {
  const [timer, editor, tabs] = [open({ ...note, alwaysOnTop: false }), open(small), open({})];
  standAsGround(tabs);
  editor.focus();
  setOnTop(timer, true);
  expect([above(), timer.isAlwaysOnTop()]).toEqual([editor, false]);
  tabs.focus();
  expect([above(), timer.isAlwaysOnTop()]).toEqual([timer, true]);
  editor.focus();
  setOnTop(timer, false);
  tabs.focus();
  expect(timer.isAlwaysOnTop()).toBe(false);
  editor.setAlwaysOnTop(true);
  editor.focus();
  setOnTop(timer, true);
  expect([above(), timer.isAlwaysOnTop()]).toEqual([editor, true]);
});

it('leaves everything on top for a window that is there itself', async () => {
  const [timer, editor, task] = [open(note), open(small), open({ ...note, x: 90 })];
  raiseBeside(timer);
  expect([above(), task.isFocused()]).toEqual([timer, true]);
  await lookElsewhere();
  // Both stand down for this one.
  editor.focus();
  task.focus();
  expect([above(), timer.isAlwaysOnTop(), task.isAlwaysOnTop()]).toEqual([task, true, true]);
});

it('covers no window to which somebody comes back in a moment', async () => {
  const [notepad, feedback, editor] = [open(note), open(small), open(small)];
  awaitFiles(feedback);
  feedback.focus();
  await lookElsewhere();
  await settled();
  expect(notepad.isAlwaysOnTop()).toBe(false);
  // Nor does that one come forward by itself: it would cover the other program.
  const timer = open({ ...note, show: false });
  timer.showInactive();
  raiseBeside(timer);
  expect(above()).toBe(timer);

  editor.focus();
  let answer = (): void => undefined;
  const asked = whileAsking(new Promise<void>((resolve) => (answer = resolve)));
  await lookElsewhere();
  await settled();
  expect(notepad.isAlwaysOnTop()).toBe(false);
  answer();
  await asked;
  expect(notepad.isAlwaysOnTop()).toBe(true);
});

it('lets a window end that has stood down, and hands the keyboard back', () => {
  const [tabs, update, editor] = [open({}), open({ ...note, show: false }), open(small)];
  tabs.focus();
  comeBetween(update);
  update.show();
  editor.focus();
  update.focus();
  endWindow(update);
  expect(tabs.isFocused()).toBe(true);
});

it('puts a window that was minimised meanwhile back on top when it is restored', () => {
  const [timer, editor, tabs] = [open(note), open(small), open({})];
  standAsGround(tabs);
  editor.focus();
  timer.minimize();
  tabs.focus();
  expect(timer.isAlwaysOnTop()).toBe(false);
  // macOS puts it back where it stood, once it has the keyboard.
  timer.prependOnceListener('restore', () => timer.setAlwaysOnTop(false));
  timer.restore();
  expect(timer.isAlwaysOnTop()).toBe(true);
});

it.each([false, true])(
  'raises a window from a note that would hide it (on top: %s)',
  (alwaysOnTop) => {
    const timer = open({ ...note, alwaysOnTop, show: false });
    const notepad = open(note);
    // One more would hide both of them.
    open(note);
    notepad.focus();
    timer.showInactive();
    raiseBeside(timer, { unasked: true });
    expect(above()).toBe(notepad);
    raiseBeside(timer);
    expect([above(), notepad.isFocused()]).toEqual([timer, true]);
    timer.focus();
    notepad.focus();
    expect([above(), notepad.isAlwaysOnTop()]).toEqual([notepad, true]);
  },
);

it('raises above a note what was hidden while it stood down', () => {
  const [timer, editor] = [open(note), open(small)];
  timer.hide();
  editor.destroy();
  open(note);
  timer.showInactive();
  raiseBeside(timer);
  expect(above()).toBe(timer);
});

it('leaves a note above a window that fills the screen', () => {
  const notepad = open({ ...note, width: 1400 });
  const timer = open({});
  timer.maximize();
  notepad.focus();
  timer.focus();
  expect([above(), hiddenShare(timer, notepad) > 0.5]).toEqual([notepad, true]);
});

it.each([false, true])('raises beside whoever has the keyboard (on top: %s)', (alwaysOnTop) => {
  const tabs = open({});
  standAsGround(tabs);
  const timer = open({ ...note, alwaysOnTop, show: false });
  tabs.focus();
  timer.showInactive();
  raiseBeside(timer);
  expect(above()).toBe(timer);
  timer.hide();
  const editor = open(small);
  timer.showInactive();
  raiseBeside(timer);
  expect([above(), editor.isFocused()]).toEqual([editor, true]);
});
