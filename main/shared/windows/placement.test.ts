import { screen, type BrowserWindow, type Display, type Rectangle } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  clampToWorkArea,
  fitMainDisplay,
  keepVisible,
  placeOver,
  resolvePlacement,
} from './placement';

const display = (id: number, x: number): Display =>
  ({ id, workArea: { x, y: 25, width: 1000, height: 700 } }) as Display;

beforeEach(() => {
  vi.spyOn(screen, 'getAllDisplays').mockReturnValue([display(1, 0), display(2, 1000)]);
  vi.spyOn(screen, 'getDisplayMatching').mockReturnValue(display(1, 0));
});
afterEach(() => vi.restoreAllMocks());

const area = { x: 100, y: 50, width: 800, height: 600 };

it.each([
  [
    'inside',
    { x: 120.4, y: 60, width: 300, height: 200 },
    { x: 120, y: 60, width: 300, height: 200 },
  ],
  [
    'past the right',
    { x: 800, y: 60, width: 300, height: 200 },
    { x: 600, y: 60, width: 300, height: 200 },
  ],
  [
    'before the top',
    { x: 120, y: -40, width: 300, height: 200 },
    { x: 120, y: 50, width: 300, height: 200 },
  ],
  ['larger than the area', { x: 0, y: 0, width: 2000, height: 2000 }, area],
])('fits bounds that lie %s', (_name, bounds, expected) => {
  expect(clampToWorkArea(bounds, area)).toEqual(expected);
});

it('places a window at 0, not at -0, which counts as no place', () => {
  const around = { x: -100, y: -100, width: 300, height: 300 };
  const bounds = { x: -0.5, y: -0.2, width: 30, height: 20 };
  expect(clampToWorkArea(bounds, around)).toEqual({ ...bounds, x: 0, y: 0 });
});

it('goes back to the saved display, else to the best match', () => {
  const bounds = { x: 1200, y: 100, width: 400, height: 300 };
  expect(resolvePlacement({ bounds, displayId: 2 })).toEqual({
    bounds,
    displaySurvived: true,
    clamped: false,
  });
  expect(resolvePlacement({ bounds, displayId: 9 })).toEqual({
    bounds: { ...bounds, x: 600 },
    displaySurvived: false,
    clamped: true,
  });
});

it.each([null, { x: 0, y: 0, width: 0, height: 5 }, { x: NaN, y: 0, width: 5, height: 5 }, 'text'])(
  'gives no placement for %j',
  (bounds) => expect(resolvePlacement({ bounds })).toBeNull(),
);

function windowAt(bounds: Rectangle, normalBounds?: Rectangle) {
  const setBounds = vi.fn();
  const window = {
    isDestroyed: () => false,
    isMinimized: () => normalBounds !== undefined,
    getBounds: () => bounds,
    getNormalBounds: () => normalBounds,
    setBounds,
  };
  return { window: window as unknown as BrowserWindow, setBounds };
}

it('centres over where a minimised window comes back, inside the work area', () => {
  const offScreen = { x: -32000, y: -32000, width: 160, height: 30 };
  const { window } = windowAt(offScreen, { x: 700, y: 100, width: 300, height: 200 });
  const small = { width: 201, height: 100 };
  expect(placeOver(window, small)).toEqual({ x: 750, y: 150, ...small });
  const wide = { width: 500, height: 400 };
  expect(placeOver(window, wide)).toEqual({ x: 500, y: 25, ...wide });
});

it('opens no window larger than its display, nor one that can’t fit another', () => {
  const low = { ...display(3, 2000), workArea: { x: 2000, y: 0, width: 960, height: 500 } };
  vi.mocked(screen.getAllDisplays).mockReturnValue([display(1, 0), low]);
  vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValue(display(1, 0));
  const size = { width: 1200, height: 650, minWidth: 800, minHeight: 600 };
  const expected = { width: 1000, height: 650, minWidth: 800, minHeight: 500 };
  expect(fitMainDisplay(size)).toEqual(expected);
  const { window } = windowAt({ x: 100, y: 200, width: 800, height: 600 });
  expect(placeOver(window, size)).toEqual({ x: 0, y: 75, ...expected });
});

it.each([
  ['inside', { x: 10, y: 30, width: 300, height: 200 }, undefined],
  [
    'past the right and bottom',
    { x: 900, y: 600, width: 300, height: 200 },
    { x: 700, y: 525, width: 300, height: 200 },
  ],
  [
    'wider than the display',
    { x: 40, y: 0, width: 1400, height: 200 },
    { x: 0, y: 25, width: 1000, height: 200 },
  ],
])('brings a window back that lies %s', (_name, bounds, placed) => {
  vi.spyOn(screen, 'getDisplayNearestPoint').mockReturnValue(display(1, 0));
  const { window, setBounds } = windowAt(bounds);
  keepVisible(window);
  expect(setBounds.mock.calls[0]).toEqual(placed && [placed]);
});
