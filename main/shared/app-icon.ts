import { app } from 'electron';
import path from 'node:path';

export function getWindowIconPath(): string {
  const file = process.platform === 'win32' ? 'iconset.ico' : 'title-icon.png';
  return path.join(app.getAppPath(), 'assets/images', file);
}
