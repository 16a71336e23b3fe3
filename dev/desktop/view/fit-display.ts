import type { Rectangle, WindowSnapshot } from '../electron/core/window-controls';
import type { Connection } from '../server/connection';
import { part } from './element';

/** A window in the middle stays there, one at an edge as well. */
function moved(start: number, size: number, before: number, after: number): number {
  const share = before > size ? Math.max(0, Math.min(start / (before - size), 1)) : 0.5;
  return Math.round(share * Math.max(0, after - size));
}

/** The same place in another work area, and no larger than that. */
function inside(bounds: Rectangle, before: Rectangle, workArea: Rectangle): Rectangle {
  const width = Math.min(bounds.width, workArea.width);
  const height = Math.min(bounds.height, workArea.height);
  return {
    x: moved(bounds.x, width, before.width, workArea.width),
    y: moved(bounds.y, height, before.height, workArea.height),
    width,
    height,
  };
}

async function fitWindow(
  connection: Connection,
  { id, bounds, maximized }: WindowSnapshot,
  before: Rectangle,
  workArea: Rectangle,
): Promise<void> {
  const controls = connection.plain();
  if (maximized) {
    // It must have a place to go back to as well.
    await controls.gestureWindow(id, 'unmaximize');
    const window = (await controls.listWindows()).find((other) => other.id === id);
    if (window) await fitWindow(connection, window, before, workArea);
    await controls.gestureWindow(id, 'maximize');
    return;
  }
  const fitting = inside(bounds, before, workArea);
  if (fitting.width !== bounds.width || fitting.height !== bounds.height) {
    await controls.resizeWindow(id, fitting.width, fitting.height);
  }
  if (fitting.x !== bounds.x || fitting.y !== bounds.y) {
    await controls.moveWindow(id, fitting.x, fitting.y);
  }
}

/**
 * Makes the desktop as large as the person's browser window, and keeps all windows on it. Where the
 * app's windows wouldn't fit any more, the desktop stays as it is and the page scrolls.
 */
export async function fitDisplay(connection: Connection): Promise<void> {
  const { offsetWidth: width, offsetHeight: height } = part('desktop');
  const workArea = { x: 0, y: 0, width, height };
  const bounds = { ...workArea, height: height + part('task-bar').offsetHeight };
  const screen = connection.group('screen');
  const [display] = await screen.readDisplays();
  const present = { id: 1, bounds, workArea, scaleFactor: devicePixelRatio };
  await connection.group('view').keepDisplay(present);
  if (JSON.stringify(display?.workArea) === JSON.stringify(workArea)) return;
  await screen.setDisplays([present]);
  for (const window of await connection.plain().listWindows()) {
    if (window.visible && !window.fullScreen)
      await fitWindow(connection, window, display?.workArea ?? workArea, workArea);
  }
}
