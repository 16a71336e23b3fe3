import { badgeDescription } from '@common/tabs/badge-counts';
import { app, nativeImage, type BrowserWindow, type NativeImage } from 'electron';
import type { BadgeDetail } from '@main/tabs/records';
import { tabWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

/** Shows the unread count on the app's icon: in the dock, or over the taskbar button on Windows. */
export function createIconBadge(running: RunningApp) {
  const images = new Map<string, Promise<NativeImage>>();
  let shownText = '';

  async function showOverlay(window: BrowserWindow, count: number, detail?: BadgeDetail) {
    const text = overlayText(count);
    shownText = text;
    if (!text) {
      window.setOverlayIcon(null, '');
      return;
    }
    const drawn = images.get(text) ?? drawOverlay(window, text);
    images.set(text, drawn);
    try {
      const image = await drawn;
      // The count may have changed while the image was drawn.
      if (text !== shownText || window.isDestroyed()) return;
      window.setOverlayIcon(image, badgeDescription(count, detail?.source));
    } catch (error) {
      images.delete(text);
      const data = { error: String(error) };
      running.logger.log('WARN', 'App', 'The unread count could not be drawn', data);
    }
  }

  return function showUnread(count: number, detail?: BadgeDetail): void {
    if (!running.capabilities.dockBadge) return;
    if (process.platform === 'darwin') app.dock?.setBadge(count > 0 ? String(count) : '');
    const window = tabWindowOf(running);
    if (process.platform === 'win32' && window) void showOverlay(window, count, detail);
  };
}

function overlayText(count: number): string {
  if (count <= 0) return '';
  return count > 99 ? '99+' : String(count);
}

/** Only a page can draw text, so the tabbed window's own page does it. */
async function drawOverlay(window: BrowserWindow, text: string): Promise<NativeImage> {
  const fontSize = text.length > 2 ? 7 : 9;
  const address: unknown = await window.webContents.executeJavaScript(`(() => {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = 16;
    const context = canvas.getContext('2d');
    context.fillStyle = '#e74c3c';
    context.arc(8, 8, 8, 0, 2 * Math.PI);
    context.fill();
    context.fillStyle = 'white';
    context.font = 'bold ${fontSize}px Arial, sans-serif';
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.fillText(${JSON.stringify(text)}, 8, 8.5);
    return canvas.toDataURL('image/png');
  })()`);
  return nativeImage.createFromDataURL(String(address));
}
