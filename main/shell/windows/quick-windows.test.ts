import { runControl } from '@dev/desktop/controls';
import { followKeyboard, whileAsking } from '@main/shared/windows/in-sight';
import { endWindow, followModalEnds } from '@main/shared/windows/stand';
import { BrowserWindow } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { QuickWindows } from './quick-windows';
import { SpareWindow } from './spare-window';
import { provideAppFolder, testHost } from './testing';

it('leads back to where somebody was before, past a Timer on top, but not from another program', async () => {
  provideAppFolder();
  followModalEnds();
  followKeyboard();
  const host = { ...testHost, isAppActive: () => true };
  const windows = new QuickWindows(host, new SpareWindow(host));
  const [timer, tabs, feedback] = [true, false, false].map(
    (alwaysOnTop) => new BrowserWindow({ alwaysOnTop }),
  );
  onTestFinished(() => BrowserWindow.getAllWindows().forEach((window) => window.destroy()));

  const holderAfter = async (meanwhile: () => unknown): Promise<unknown> => {
    feedback?.focus();
    windows.showNotepad({});
    const { window } = windows.notepad;
    await vi.waitFor(() => expect(window?.isFocused()).toBe(true), { timeout: 5000 });
    await meanwhile();
    window?.focus();
    window?.close();
    await vi.waitFor(() => expect(window?.isDestroyed()).toBe(true));
    return BrowserWindow.getFocusedWindow();
  };
  expect(await holderAfter(() => undefined)).toBe(feedback);
  expect(await holderAfter(() => tabs?.focus())).toBe(tabs);
  const lookElsewhere = async (): Promise<void> => {
    await runControl('focusOtherApp', []);
    await new Promise((resolve) => setTimeout(resolve, 400));
  };
  expect(await holderAfter(lookElsewhere)).toBe(timer);
  const asked = whileAsking(new Promise<void>((resolve) => setTimeout(resolve, 1000)));
  await lookElsewhere();
  expect(await holderAfter(() => undefined)).toBe(timer);
  await asked;

  // Its page hangs, and they go on elsewhere meanwhile.
  feedback?.focus();
  windows.showNotepad({});
  const { window } = windows.notepad;
  await vi.waitFor(() => expect(window?.isFocused()).toBe(true), { timeout: 5000 });
  window?.emit('close', {});
  await lookElsewhere();
  if (window) endWindow(window);
  expect(BrowserWindow.getFocusedWindow()).toBeNull();
});
