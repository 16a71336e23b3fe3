import { screen, type BrowserWindow, type Rectangle, type WebContents } from 'electron';

/** How far below its top edge a restored window hangs on the pointer. */
const GRIP = 20;

/** Frameless windows that are moved by the title bar that their page draws. */
export class WindowDrags {
  /** Where the window stood when its page began to drag, with the size that it keeps. */
  readonly #starts = new WeakMap<WebContents, Rectangle>();

  start(window: BrowserWindow): void {
    const { width, height } = window.getNormalBounds();
    if (window.isMaximized()) hangOnPointer(window);
    const [x = 0, y = 0] = window.getPosition();
    this.#starts.set(window.webContents, { x, y, width, height });
  }

  /** The offset is that from the start, not from the last move. */
  move(window: BrowserWindow, { dx, dy }: { dx: number; dy: number }): void {
    const start = this.#starts.get(window.webContents);
    if (!start || !Number.isFinite(dx) || !Number.isFinite(dy)) return;
    const [x, y] = [Math.round(start.x + dx), Math.round(start.y + dy)];
    // On a scaled display of Windows, each `setPosition` would make the window a little larger.
    window.setBounds({ ...start, x, y });
  }

  end(window: BrowserWindow): void {
    const wasDragged = this.#starts.delete(window.webContents);
    // Windows tells it only of moves that it made itself, and whoever keeps the window's place waits for it.
    if (wasDragged && process.platform === 'win32') window.emit('moved');
  }
}

function hangOnPointer(window: BrowserWindow): void {
  const { width, height } = window.getNormalBounds();
  window.unmaximize();
  const pointer = screen.getCursorScreenPoint();
  const { workArea } = screen.getDisplayNearestPoint(pointer);
  window.setBounds({
    x: Math.round(pointer.x - width / 2),
    y: Math.round(Math.max(workArea.y, pointer.y - GRIP)),
    width,
    height,
  });
}
