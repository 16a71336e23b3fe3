import './testing';
import { BrowserWindow, View } from 'electron';
import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';

const openAll = () => {
  const parts = createTestParts();
  const { findBar, downloads, toasts, accountMenu, tabMenu, commandPalette } = parts;
  const overlays = [findBar, downloads, toasts, accountMenu, tabMenu, commandPalette].map(
    ({ overlay }) => overlay,
  );
  for (const overlay of [...overlays].reverse()) overlay.attach();
  return { parts, overlays };
};

it('keeps the overlays above a new tab, in their order', () => {
  const { parts, overlays } = openAll();
  parts.overlays.raiseOverlays();
  expect(parts.window?.contentView.children).toEqual(overlays.map((overlay) => overlay.view));
  const addChildView = vi.spyOn(View.prototype, 'addChildView');
  parts.overlays.raiseOverlays();
  expect(addChildView).not.toHaveBeenCalled();
});

it('hides what takes the keyboard, and leaves messages and downloads', () => {
  const { parts, overlays } = openAll();
  expect(parts.overlays.isInteractiveOpen()).toBe(true);
  parts.overlays.dismissOverlays();
  expect(parts.overlays.isInteractiveOpen()).toBe(false);
  expect(overlays.map(({ isOpen }) => isOpen)).toEqual([false, true, true, false, false, false]);
});

it.each([
  ['#2A2A2A', 'dark'],
  ['#FFFFFF', 'light'],
])('takes the theme from the colour %s of the window', (color, theme) => {
  const { parts } = openAll();
  vi.spyOn(BrowserWindow.prototype, 'getBackgroundColor').mockReturnValue(color);
  expect(parts.overlays.overlayTheme()).toBe(theme);
});

it.each([
  [
    { x: '12', y: 80 },
    { x: 12, y: 30 },
  ],
  [{ x: 12 }, { x: 0, y: 0 }],
  [undefined, { x: 0, y: 0 }],
])('opens a menu for %o at %o', (anchor, point) => {
  expect(createTestParts().overlays.toMenuAnchor(anchor)).toEqual(point);
});
