import { BrowserWindow, screen, type Display, type Rectangle } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import { WindowDrags } from './window-drags';

function windowAt(start: [number, number], isMaximized = false) {
  let position = start;
  return {
    webContents: {},
    isMaximized: () => isMaximized,
    unmaximize: vi.fn(),
    getNormalBounds: () => ({ width: 400, height: 300 }),
    getPosition: () => position,
    setBounds: ({ x, y }: Rectangle) => (position = [x, y]),
    setPosition: (x: number, y: number) => (position = [x, y]),
    emit: vi.fn(),
  };
}

afterEach(() => vi.restoreAllMocks());

it('moves a window by the way from where the drag began', () => {
  const drags = new WindowDrags();
  const fake = windowAt([100, 50]);
  const window = fake as unknown as BrowserWindow;
  const after = (dx: number, dy: number) => {
    drags.move(window, { dx, dy });
    return fake.getPosition();
  };
  expect(after(5, 5)).toEqual([100, 50]);
  drags.start(window);
  expect(after(10.4, -5)).toEqual([110, 45]);
  expect(after(12, 0)).toEqual([112, 50]);
  expect(after(NaN, 0)).toEqual([112, 50]);
  drags.end(window);
  expect(after(90, 90)).toEqual([112, 50]);
});

it('tells on Windows that the window was moved, so that its place is kept', () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const drags = new WindowDrags();
  const fake = windowAt([100, 50]);
  const window = fake as unknown as BrowserWindow;
  drags.end(window);
  expect(fake.emit).not.toHaveBeenCalled();
  drags.start(window);
  drags.end(window);
  expect(fake.emit).toHaveBeenCalledExactlyOnceWith('moved');
});

it('leaves the window its size on a scaled display of Windows', () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const display = { ...screen.getPrimaryDisplay(), scaleFactor: 1.25 };
  vi.spyOn(screen, 'getDisplayMatching').mockReturnValue(display);
  const window = new BrowserWindow({ width: 802, height: 602 });
  const drags = new WindowDrags();
  drags.start(window);
  const sizes = [1, 2, 3, 4].map((dx) => {
    drags.move(window, { dx, dy: 0 });
    return window.getSize();
  });
  expect(new Set(sizes.map(String)).size).toBe(1);
  window.destroy();
});

it('hangs a maximised window on the pointer, on a display above the first one too', () => {
  vi.spyOn(screen, 'getCursorScreenPoint').mockReturnValue({ x: 700, y: -890 });
  const workArea = { x: 0, y: -900, width: 1600, height: 900 };
  vi.spyOn(screen, 'getDisplayNearestPoint').mockReturnValue({ workArea } as Display);
  const fake = windowAt([0, -900], true);
  new WindowDrags().start(fake as unknown as BrowserWindow);
  expect(fake.unmaximize).toHaveBeenCalled();
  expect(fake.getPosition()).toEqual([500, -900]);
});
