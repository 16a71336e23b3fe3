import { app } from 'electron';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { onTestFinished, vi } from 'vitest';
import type { SmallWindowsHost } from './small-windows';

export const testHost = {
  platformString: 'linux',
  primaryWindow: () => null,
  getWindowIconPath: () => '',
  getWindowBackgroundColor: () => '#ffffff',
  setupWindowCSP: () => undefined,
} as unknown as SmallWindowsHost;

/** For the preload script, without which no window of a page opens. */
export function provideAppFolder(): void {
  const folder = mkdtempSync(path.join(tmpdir(), 'app-'));
  mkdirSync(path.join(folder, 'preload'));
  writeFileSync(path.join(folder, 'preload/page.cjs'), '');
  vi.spyOn(app, 'getAppPath').mockReturnValue(folder);
  onTestFinished(() => rmSync(folder, { recursive: true }));
}
