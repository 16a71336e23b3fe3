import { EventEmitter } from 'node:events';
import { announceChange, provideControl } from '../../controls';
import { readSettings } from '../../settings';
import { requireReady } from '../core/app/readiness';
import { isWayland } from '../core/windows/wayland';

export interface DisplaySetting {
  id: number;
  bounds: Electron.Rectangle;
  workArea?: Electron.Rectangle;
  scaleFactor?: number;
}

declare module '../../controls' {
  interface Controls {
    /** The first display is the primary one. Displays that are left out were unplugged. */
    'screen.setDisplays': (displays: DisplaySetting[]) => void;
    'screen.readDisplays': () => DisplaySetting[];
    'screen.setPointer': (point: Electron.Point) => void;
  }
}

function displayOf(setting: DisplaySetting): Electron.Display {
  const { id, bounds, workArea = bounds, scaleFactor = 1 } = setting;
  const { x, y, width, height } = bounds;
  return {
    id,
    bounds,
    workArea,
    scaleFactor,
    size: { width, height },
    workAreaSize: { width: workArea.width, height: workArea.height },
    nativeOrigin: { x, y },
    label: `Display ${id}`,
    rotation: 0,
    internal: false,
    detected: true,
    monochrome: false,
    colorDepth: 24,
    colorSpace: '{primaries:BT709, transfer:SRGB, matrix:RGB, range:FULL}',
    depthPerComponent: 8,
    displayFrequency: 60,
    touchSupport: 'unavailable',
    accelerometerSupport: 'unavailable',
    maximumCursorSize: { width: 0, height: 0 },
  };
}

const defaultDisplay: DisplaySetting = {
  id: 1,
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1032 },
};

let displays: [Electron.Display, ...Electron.Display[]] = [
  displayOf(readSettings(process.env).display ?? defaultDisplay),
];
let pointer: Electron.Point = { x: 960, y: 540 };

function overlap(one: Electron.Rectangle, other: Electron.Rectangle): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}

function distance(point: Electron.Point, { x, y, width, height }: Electron.Rectangle): number {
  const dx = Math.max(x - point.x, 0, point.x - (x + width));
  const dy = Math.max(y - point.y, 0, point.y - (y + height));
  return Math.hypot(dx, dy);
}

/** The display with the highest score; the earlier one when equal. */
function best(score: (display: Electron.Display) => number): Electron.Display {
  return displays.reduce((winner, display) => (score(display) > score(winner) ? display : winner));
}

const complaint = "The 'screen' module can't be used before the app 'ready' event";

class Screen extends EventEmitter implements Electron.Screen {
  getAllDisplays(): Electron.Display[] {
    requireReady(complaint);
    return [...displays];
  }

  getPrimaryDisplay(): Electron.Display {
    requireReady(complaint);
    return displays[0];
  }

  getDisplayMatching(rect: Electron.Rectangle): Electron.Display {
    requireReady(complaint);
    const match = best((display) => overlap(rect, display.bounds));
    if (overlap(rect, match.bounds) > 0) return match;
    return this.getDisplayNearestPoint({
      x: rect.x + rect.width / 2,
      y: rect.y + rect.height / 2,
    });
  }

  getDisplayNearestPoint(point: Electron.Point): Electron.Display {
    requireReady(complaint);
    return best((display) => -distance(point, display.bounds));
  }

  /** Wayland keeps it to itself. */
  getCursorScreenPoint(): Electron.Point {
    requireReady(complaint);
    return isWayland() ? { x: 0, y: 0 } : { ...pointer };
  }

  // Positions are counted in the same unit everywhere on this desktop.
  dipToScreenPoint = (point: Electron.Point): Electron.Point => point;
  screenToDipPoint = (point: Electron.Point): Electron.Point => point;
  dipToScreenRect = (_window: unknown, rect: Electron.Rectangle): Electron.Rectangle => rect;
  screenToDipRect = (_window: unknown, rect: Electron.Rectangle): Electron.Rectangle => rect;
}

export const screen = new Screen();

const metrics = ['bounds', 'workArea', 'scaleFactor'] as const;

provideControl('screen.setDisplays', (settings) => {
  const [primary, ...others] = settings.map(displayOf);
  if (!primary) throw new Error('A desktop has at least one display');
  const before = displays;
  displays = [primary, ...others];
  for (const display of displays) {
    const previous = before.find((other) => other.id === display.id);
    if (!previous) {
      screen.emit('display-added', {}, display);
      continue;
    }
    const changed = metrics.filter(
      (metric) => JSON.stringify(previous[metric]) !== JSON.stringify(display[metric]),
    );
    if (changed.length > 0) screen.emit('display-metrics-changed', {}, display, changed);
  }
  for (const display of before) {
    if (!displays.some((other) => other.id === display.id)) {
      screen.emit('display-removed', {}, display);
    }
  }
  announceChange({ topic: 'displays' });
});

provideControl('screen.readDisplays', () =>
  displays.map(({ id, bounds, workArea, scaleFactor }) => ({ id, bounds, workArea, scaleFactor })),
);

provideControl('screen.setPointer', (point) => {
  pointer = point;
});
