import { BrowserWindow } from 'electron';
import { afterAll } from 'vitest';

/** Unit tests share the desktop's module: the next file finds no windows of this one. */
afterAll(() => {
  for (const window of BrowserWindow.getAllWindows()) if (!window.isDestroyed()) window.destroy();
});
