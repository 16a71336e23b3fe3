import type { BrowserWindow, Display, Point, Rectangle, Size } from 'electron';
import { screen } from 'electron';
import { isAlive } from './stand';

export interface Placement {
  bounds: Rectangle;
  /** The display that the bounds were saved on is still there. */
  displaySurvived: boolean;
  clamped: boolean;
}

function isUsableBounds(bounds: unknown): bounds is Rectangle {
  if (typeof bounds !== 'object' || bounds === null) return false;
  const { x, y, width, height } = bounds as Partial<Rectangle>;
  return [x, y, width, height].every(Number.isFinite) && Number(width) > 0 && Number(height) > 0;
}

/** Whole pixels inside the work area; bounds larger than it shrink to it. */
export function clampToWorkArea(bounds: Rectangle, workArea: Rectangle): Rectangle {
  const width = Math.min(Math.round(bounds.width), workArea.width);
  const height = Math.min(Math.round(bounds.height), workArea.height);
  return {
    x: clampStart(bounds.x, width, workArea.x, workArea.width),
    y: clampStart(bounds.y, height, workArea.y, workArea.height),
    width,
    height,
  };
}

function clampStart(start: number, size: number, areaStart: number, areaSize: number): number {
  return Math.max(areaStart, Math.min(Math.round(start), areaStart + areaSize - size));
}

/** Where a window goes that was last at `bounds` on that display. */
export function resolvePlacement(saved: {
  bounds: unknown;
  displayId?: number | null;
}): Placement | null {
  const { bounds } = saved;
  if (!isUsableBounds(bounds)) return null;
  const savedDisplay = screen.getAllDisplays().find((display) => display.id === saved.displayId);
  const display = savedDisplay ?? screen.getDisplayMatching(bounds);
  const placed = clampToWorkArea(bounds, display.workArea);
  const keys = ['x', 'y', 'width', 'height'] as const;
  return {
    bounds: placed,
    displaySurvived: savedDisplay !== undefined,
    clamped: keys.some((key) => placed[key] !== Math.round(bounds[key])),
  };
}

/** A minimised window's own bounds lie off screen. */
function boundsOf(window: BrowserWindow): Rectangle {
  return window.isMinimized() ? window.getNormalBounds() : window.getBounds();
}

export function displayOfAnchor(window: BrowserWindow | null | undefined): Display {
  return isAlive(window)
    ? screen.getDisplayMatching(boundsOf(window))
    : screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
}

/** The position that centres a window of that size over another, or on the pointer's display. */
export function positionOver(
  window: BrowserWindow | null | undefined,
  width: number,
  height: number,
): Point {
  const { workArea } = displayOfAnchor(window);
  return centre({ width, height }, isAlive(window) ? boundsOf(window) : workArea, workArea);
}

/** The position that centres it on the display that the other window is on. */
export function positionBeside(
  window: BrowserWindow | null | undefined,
  width: number,
  height: number,
): Point {
  const { workArea } = displayOfAnchor(window);
  return centre({ width, height }, workArea, workArea);
}

function centre({ width, height }: Size, over: Rectangle, workArea: Rectangle): Point {
  return {
    x: clampStart(over.x + (over.width - width) / 2, width, workArea.x, workArea.width),
    y: clampStart(over.y + (over.height - height) / 2, height, workArea.y, workArea.height),
  };
}

/** Moves a window that reaches past its display back onto it; its size stays. */
export function keepVisible(window: BrowserWindow): void {
  const { x, y, width, height } = window.getBounds();
  const { workArea } = screen.getDisplayNearestPoint({ x, y });
  const placed = {
    x: clampStart(x, width, workArea.x, workArea.width),
    y: clampStart(y, height, workArea.y, workArea.height),
  };
  if (placed.x !== x || placed.y !== y) window.setPosition(placed.x, placed.y);
}
