import { app, BrowserWindow } from 'electron';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { AppWindows } from './app-windows';
import type { SmallWindowsHost } from './small-windows';

const host = {
  platformString: 'linux',
  primaryWindow: () => null,
  getWindowIconPath: () => '',
  getWindowBackgroundColor: () => '#ffffff',
  setupWindowCSP: () => undefined,
} as unknown as SmallWindowsHost;

it('leaves the keyboard to the other app however often an update is offered', async () => {
  const appFolder = mkdtempSync(path.join(tmpdir(), 'app-windows-'));
  mkdirSync(path.join(appFolder, 'preload'));
  writeFileSync(path.join(appFolder, 'preload/page.cjs'), '');
  vi.spyOn(app, 'getAppPath').mockReturnValue(appFolder);
  const windows = new AppWindows(host);
  onTestFinished(() => {
    windows.update.window?.destroy();
    rmSync(appFolder, { recursive: true });
  });

  windows.showUpdate({ unasked: 'inactive' });
  await vi.waitFor(() => expect(windows.update.window?.isVisible()).toBe(true), { timeout: 5000 });
  windows.showUpdate({ unasked: 'inactive' });
  expect(BrowserWindow.getFocusedWindow()).toBeNull();
});
