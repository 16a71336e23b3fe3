import { expect, it } from 'vitest';
import { placeBeside, placeInWindow } from './floating-placement';

const PAGE = { width: 400, height: 500 };
const LAYER = { width: 200, height: 300 };

function anchorAt(left: number, top: number) {
  return { left, top, right: left + 100, bottom: top + 32, width: 100 };
}

it.each([
  ['below the anchor', { left: 20, top: 50 }, { left: 20, top: 90 }],
  ['away from the right edge', { left: 300, top: 50 }, { left: 192, top: 90 }],
  ['above it near the bottom', { left: 20, top: 400 }, { left: 20, top: 92 }],
  ['over it when neither side has room', { left: -5, top: 200 }, { left: 8, top: 192 }],
  ['with it out of the window', { left: 20, top: -90 }, { left: 20, top: -50 }],
])('places a layer %s', (_name, { left, top }, place) => {
  expect(placeInWindow(anchorAt(left, top), LAYER, PAGE)).toEqual(place);
});

it('keeps a list in line with its control, on either side', () => {
  const place = placeBeside({ isAsWide: true });
  const list = { width: 100, height: 240 };
  expect(place(anchorAt(2, 50), list, PAGE)).toEqual({ left: 2, top: 86, width: 100 });
  expect(place(anchorAt(2, 300), list, PAGE)).toEqual({ left: 2, top: 56, width: 100 });
});
