import { app, type BrowserWindow } from 'electron';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SmallWindowsHost } from './small-windows';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS } from './window-table';

const host = {
  platformString: 'linux',
  getWindowIconPath: () => '',
  getWindowBackgroundColor: () => '#ffffff',
  setupWindowCSP: () => undefined,
} as unknown as SmallWindowsHost;

let appFolder: string;
let window: BrowserWindow | undefined;

beforeEach(() => {
  appFolder = mkdtempSync(path.join(tmpdir(), 'window-slot-'));
  mkdirSync(path.join(appFolder, 'preload'));
  writeFileSync(path.join(appFolder, 'preload/page.cjs'), '');
  vi.spyOn(app, 'getAppPath').mockReturnValue(appFolder);
});

afterEach(() => {
  window?.destroy();
  rmSync(appFolder, { recursive: true });
});

it('shows a window that never says that it is ready', async () => {
  window = new WindowSlot(SMALL_WINDOWS.notepad, host).open({
    place: { x: 0, y: 0, ...SMALL_WINDOWS.notepad.size },
    stand: { alwaysOnTop: true },
    handOver: null,
  });
  const emit = window.emit.bind(window);
  vi.spyOn(window, 'emit').mockImplementation(
    (name: string | symbol, ...rest: unknown[]) => name !== 'ready-to-show' && emit(name, ...rest),
  );
  await vi.waitFor(() => expect(window?.isVisible()).toBe(true), { timeout: 5000 });
});
