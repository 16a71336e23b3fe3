import { runControl } from '@dev/desktop/controls';
import { followKeyboard, whileAsking } from '@main/shared/windows/in-sight';
import { endWindow, followModalEnds } from '@main/shared/windows/stand';
import { BrowserWindow } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { QuickWindows } from './quick-windows';
import { SpareWindow } from './spare-window';
import { provideAppFolder, testHost } from './testing';

const host = { ...testHost, isAppActive: () => true };

it('leads back to where somebody was before, past a Timer on top, but not from another program', async () => {
  provideAppFolder();
  followModalEnds();
  followKeyboard();
  const windows = new QuickWindows(host, new SpareWindow(host));
  const [timer, tabs, feedback] = [true, false, false].map(
    (alwaysOnTop) => new BrowserWindow({ alwaysOnTop }),
  );
  onTestFinished(() => BrowserWindow.getAllWindows().forEach((window) => window.destroy()));

  const focused = async (window: BrowserWindow | null): Promise<BrowserWindow | null> => {
    await vi.waitFor(() => expect(window?.isFocused()).toBe(true), { timeout: 5000 });
    return window;
  };
  const openNotepad = (): Promise<BrowserWindow | null> => {
    feedback?.focus();
    windows.showNotepad({});
    return focused(windows.notepad.window);
  };
  const holderAfter = async (window: BrowserWindow | null): Promise<unknown> => {
    window?.focus();
    window?.close();
    await vi.waitFor(() => expect(window?.isDestroyed()).toBe(true));
    return BrowserWindow.getFocusedWindow();
  };
  const lookElsewhere = async (): Promise<void> => {
    await runControl('focusOtherApp', []);
    await new Promise((resolve) => setTimeout(resolve, 400));
  };

  expect(await holderAfter(await openNotepad())).toBe(feedback);
  let notepad = await openNotepad();
  tabs?.focus();
  expect(await holderAfter(notepad)).toBe(tabs);

  notepad = await openNotepad();
  windows.showQuickLogTime({});
  const form = await focused(windows.quickLogTime.window);
  timer?.moveTop();
  expect(await holderAfter(form)).toBe(notepad);
  expect(await holderAfter(notepad)).toBe(feedback);

  notepad = await openNotepad();
  await lookElsewhere();
  expect(await holderAfter(notepad)).toBe(timer);
  let answer = (): void => undefined;
  const asked = whileAsking(new Promise<void>((resolve) => (answer = resolve)));
  await lookElsewhere();
  expect(await holderAfter(await openNotepad())).toBe(timer);
  answer();
  await asked;

  // Its page hangs, and they go on elsewhere meanwhile.
  notepad = await openNotepad();
  notepad?.emit('close', {});
  await lookElsewhere();
  if (notepad) endWindow(notepad);
  expect(BrowserWindow.getFocusedWindow()).toBeNull();
});

it('leaves the keyboard to the window that was asked for last, also when that comes first', async () => {
  provideAppFolder();
  const windows = new QuickWindows(host, new SpareWindow(host));
  onTestFinished(() => BrowserWindow.getAllWindows().forEach((window) => window.destroy()));
  windows.showQuickLogTime({});
  const late = windows.quickLogTime.window;
  if (!late) throw new Error('Quick Log Time did not open');
  const loading = vi.spyOn(late.webContents, 'emit').mockReturnValue(true);
  windows.showNotepad({});
  const { window: note } = windows.notepad;
  await vi.waitFor(() => expect(note?.isFocused()).toBe(true), { timeout: 5000 });
  expect(late.isVisible()).toBe(false);
  loading.mockRestore();
  late.webContents.emit('did-navigate');
  late.emit('ready-to-show');
  expect([late.isVisible(), note?.isFocused()]).toEqual([true, true]);
});
