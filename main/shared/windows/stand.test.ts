import { BrowserWindow } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import { hideWindow } from './closing';
import {
  askOver,
  bringForward,
  comeBetween,
  endWindow,
  followModalEnds,
  forgetInterrupted,
  standOver,
} from './stand';

followModalEnds();

afterEach(() => {
  vi.restoreAllMocks();
  for (const window of BrowserWindow.getAllWindows()) endWindow(window);
});

const open = (alwaysOnTop = false): BrowserWindow => new BrowserWindow({ alwaysOnTop });

function on(platform: NodeJS.Platform): void {
  vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
}

it.each(['win32', 'linux', 'darwin'] as const)('holds back its parent on %s', (platform) => {
  on(platform);
  const parent = open();
  new BrowserWindow({ alwaysOnTop: true, show: false });
  for (const stand of [askOver(parent), standOver(parent)]) {
    expect(stand).toMatchObject({ parent, modal: true });
    expect(stand.alwaysOnTop ?? false).toBe(false);
  }
});

it('lays an update that belongs to no window above what is kept on top', () => {
  expect(standOver(null)).toEqual({ alwaysOnTop: false });
  open(true);
  expect(standOver(null)).toEqual({ alwaysOnTop: true });
});

it('lies above a window that is kept on top on macOS, where it would stay below as a sheet', () => {
  const parent = open();
  const timer = open(true);
  on('darwin');
  expect(askOver(parent)).toEqual({ alwaysOnTop: true });
  expect(askOver(timer)).toEqual({ parent: timer, modal: true });
});

it.each(['win32', 'linux', 'darwin'] as const)(
  'shows a question over a dialog on %s',
  (platform) => {
    on(platform);
    const parent = open();
    const dialog = new BrowserWindow(askOver(parent));
    const question = new BrowserWindow(askOver(parent));
    expect([dialog.isVisible(), question.isVisible()]).toEqual([true, true]);
    endWindow(question);
    expect(BrowserWindow.getAllWindows()).toEqual([parent, dialog]);
    expect(dialog.isVisible()).toBe(true);
  },
);

it.each(['win32', 'linux', 'darwin'] as const)(
  'leaves the keyboard to whoever has it when a dialog ends on %s',
  async (platform) => {
    on(platform);
    const parent = open();
    const endings = [endWindow, (dialog: BrowserWindow) => dialog.close()];
    for (const end of endings) {
      const first = new BrowserWindow({ parent, modal: true });
      end(first);
      await expect.poll(() => BrowserWindow.getFocusedWindow()).toBe(parent);

      const second = new BrowserWindow({ parent, modal: true });
      const other = open();
      end(second);
      await expect.poll(() => second.isDestroyed()).toBe(true);
      expect(BrowserWindow.getFocusedWindow()).toBe(other);
    }
  },
);

it.each(['win32', 'linux', 'darwin'] as const)(
  'gives the keyboard back to who typed when a window came by itself on %s',
  async (platform) => {
    on(platform);
    const parent = open();
    const stands = [{ parent, modal: true }, { alwaysOnTop: true }];
    const offers = stands.map((stand) => new BrowserWindow({ ...stand, show: false }));
    const notepad = open(true);
    for (const offer of offers) {
      for (const leave of [hideWindow, endWindow]) {
        comeBetween(offer);
        offer.show();
        expect(offer.isFocused()).toBe(true);
        leave(offer);
        await expect.poll(() => BrowserWindow.getFocusedWindow()).toBe(notepad);
      }
    }

    const both = stands.map((stand) => new BrowserWindow({ ...stand, show: false }));
    // The first one is shown again over the second.
    for (const offer of [...both, ...both.slice(0, 1)]) {
      comeBetween(offer);
      offer.show();
    }
    for (const offer of both) endWindow(offer);
    await expect.poll(() => BrowserWindow.getFocusedWindow()).toBe(notepad);

    // A press has shown it meanwhile.
    const pressed = open();
    comeBetween(pressed);
    expect(() => endWindow(pressed)).not.toThrow();
  },
);

it('leads from a window that came and stays to who typed before it, unless they have gone on since', () => {
  const [notepad, tabs] = [open(), open()];
  const editor = new BrowserWindow({ show: false });
  editor.on('blur', () => forgetInterrupted(editor));
  const comeAfterNotepad = (): void => {
    notepad.focus();
    comeBetween(editor);
    editor.show();
  };
  comeAfterNotepad();
  const question = new BrowserWindow({ alwaysOnTop: true, show: false });
  comeBetween(question);
  question.show();
  endWindow(question);
  tabs.moveTop();
  hideWindow(editor);
  expect(BrowserWindow.getFocusedWindow()).toBe(notepad);

  comeAfterNotepad();
  tabs.focus();
  editor.focus();
  endWindow(editor);
  expect(BrowserWindow.getFocusedWindow()).toBe(tabs);
});

it('ends two windows that came between each other', () => {
  const [first, second] = [open(), open()];
  comeBetween(first);
  first.show();
  second.hide();
  comeBetween(second);
  second.show();
  expect(() => [first, second].forEach(endWindow)).not.toThrow();
});

it('frees a parent on Windows only from the last of its dialogs', () => {
  on('win32');
  const parent = open();
  const dialogs = [1, 2].map(() => new BrowserWindow({ parent, modal: true }));
  const hides = dialogs.map((dialog) => vi.spyOn(dialog, 'hide'));
  for (const dialog of dialogs) endWindow(dialog);
  expect(hides.map((hide) => hide.mock.calls.length)).toEqual([0, 1]);
});

it.each(['win32', 'linux'] as const)(
  'puts a hidden window back in the taskbar on %s',
  (platform) => {
    on(platform);
    const window = open();
    const setSkipTaskbar = vi.spyOn(window, 'setSkipTaskbar');
    hideWindow(window);
    bringForward(window);
    expect([window.isVisible(), ...setSkipTaskbar.mock.calls.flat()]).toEqual([true, true, false]);
  },
);
