import { screen, type BrowserWindow, type Display, type Rectangle } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clampToWorkArea, keepVisible, positionOver, resolvePlacement } from './placement';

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
  const setPosition = vi.fn();
  const window = {
    isDestroyed: () => false,
    isMinimized: () => normalBounds !== undefined,
    getBounds: () => bounds,
    getNormalBounds: () => normalBounds,
    setPosition,
  };
  return { window: window as unknown as BrowserWindow, setPosition };
}

it('centres over where a minimised window comes back, inside the work area', () => {
  const offScreen = { x: -32000, y: -32000, width: 160, height: 30 };
  const { window } = windowAt(offScreen, { x: 700, y: 100, width: 300, height: 200 });
  expect(positionOver(window, 201, 100)).toEqual({ x: 750, y: 150 });
  expect(positionOver(window, 500, 400)).toEqual({ x: 500, y: 25 });
});

it.each([
  ['inside', { x: 10, y: 30, width: 300, height: 200 }, undefined],
  ['past the right and bottom', { x: 900, y: 600, width: 300, height: 200 }, [700, 525]],
  ['wider than the display', { x: 40, y: 0, width: 1400, height: 200 }, [0, 25]],
])('brings a window back that lies %s', (_name, bounds, position) => {
  vi.spyOn(screen, 'getDisplayNearestPoint').mockReturnValue(display(1, 0));
  const { window, setPosition } = windowAt(bounds);
  keepVisible(window);
  expect(setPosition.mock.calls[0]).toEqual(position);
});
