import type { BrowserWindow, Display, Rectangle, Size } from 'electron';
import { screen } from 'electron';
import { isDeepStrictEqual } from 'node:util';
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
  // `Math.round` can give -0, with which a new window wouldn't stand where it should.
  const whole = Math.floor(start + 0.5);
  return Math.max(areaStart, Math.min(whole, areaStart + areaSize - size));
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

/** A window's size, and how small and large people may make it. */
export interface WindowSize extends Size {
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
}

/** Centred over another window, or on the pointer's display. */
export function placeOver(
  anchor: BrowserWindow | null | undefined,
  size: WindowSize,
): WindowSize & Rectangle {
  const { workArea } = displayOfAnchor(anchor);
  return centre(size, isAlive(anchor) ? boundsOf(anchor) : workArea, workArea);
}

/** Centred on the display that the other window is on. */
export function placeBeside(
  anchor: BrowserWindow | null | undefined,
  size: WindowSize,
): WindowSize & Rectangle {
  const { workArea } = displayOfAnchor(anchor);
  return centre(size, workArea, workArea);
}

function centre(size: WindowSize, over: Rectangle, workArea: Rectangle): WindowSize & Rectangle {
  const fitting = fit(size, workArea);
  const { width, height } = fitting;
  const x = over.x + (over.width - width) / 2;
  const y = over.y + (over.height - height) / 2;
  return { ...fitting, ...clampToWorkArea({ x, y, width, height }, workArea) };
}

/** The size for a window that the system places: on the main display. */
export const fitMainDisplay = (size: WindowSize): WindowSize =>
  fit(size, screen.getPrimaryDisplay().workArea);

/** Windows have their buttons at the edges, and nobody reaches those that lie off the display. */
function fit(size: WindowSize, workArea: Size): WindowSize {
  const { minWidth, minHeight } = size;
  const least = fitEveryDisplay({ width: minWidth ?? 0, height: minHeight ?? 0 });
  return {
    ...size,
    width: Math.min(size.width, workArea.width),
    height: Math.min(size.height, workArea.height),
    ...(minWidth !== undefined && { minWidth: least.width }),
    ...(minHeight !== undefined && { minHeight: least.height }),
  };
}

/** The least size of a window that people may take to any display. */
export function fitEveryDisplay({ width, height }: Size): Size {
  const areas = screen.getAllDisplays().map(({ workArea }) => workArea);
  return {
    width: Math.min(width, ...areas.map((area) => area.width)),
    height: Math.min(height, ...areas.map((area) => area.height)),
  };
}

/** Brings a window back that reaches past its display. */
export function keepVisible(window: BrowserWindow): void {
  const bounds = window.getBounds();
  const { workArea } = screen.getDisplayNearestPoint(bounds);
  const placed = clampToWorkArea(bounds, workArea);
  if (!isDeepStrictEqual(placed, bounds)) window.setBounds(placed);
}
