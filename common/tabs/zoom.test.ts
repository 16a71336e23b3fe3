import { expect, it } from 'vitest';
import { nextZoomLevel, zoomLevelToPercent, zoomPercentToLevel } from './zoom';

it.each([
  [100, 110, 90],
  [110, 125, 100],
  [104, 110, 100],
  // A little off a preset, as a level that was rounded on its way.
  [99.8, 110, 90],
  [25, 33, 25],
  [300, 300, 250],
  [500, 500, 300],
])('steps from %s percent up to %s and down to %s', (percent, up, down) => {
  const level = zoomPercentToLevel(percent);
  expect(zoomLevelToPercent(nextZoomLevel(level, 1))).toBe(up);
  expect(zoomLevelToPercent(nextZoomLevel(level, -1))).toBe(down);
});

it('takes what is no size for 100 %', () => {
  expect([0, -5, Number.NaN].map(zoomPercentToLevel)).toEqual([0, 0, 0]);
  expect(zoomLevelToPercent(Number.NaN)).toBe(100);
});
