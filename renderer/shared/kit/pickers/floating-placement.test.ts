import { expect, it } from 'vitest';
import { placeInWindow } from './floating-placement';

const PAGE = { width: 400, height: 500 };
const LAYER = { width: 200, height: 300 };

it.each([
  ['below the anchor', { left: 20, top: 50 }, { left: 20, top: 90 }],
  ['away from the right edge', { left: 300, top: 50 }, { left: 192, top: 90 }],
  ['above it near the bottom', { left: 20, top: 400 }, { left: 20, top: 92 }],
  ['below it when there is no more room above', { left: -5, top: 200 }, { left: 8, top: 240 }],
  ['inside the window when neither side has room', { left: 20, top: 250 }, { left: 20, top: 8 }],
])('places a layer %s', (_name, { left, top }, place) => {
  const anchor = { left, top, right: left + 100, bottom: top + 32, width: 100 };
  expect(placeInWindow(anchor, LAYER, PAGE)).toEqual(place);
});
