import { describe, expect, it } from 'vitest';
import { placeBubble, placeFindBar, placeToasts, toViewSize } from './placement';

const area = (fields = {}) => ({ width: 1000, height: 700, top: 50, rightInset: 0, ...fields });
const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

describe('toasts', () => {
  const size = { width: 360, height: 72 };
  it.each([
    ['in the corner', area(), size, 0, box(636, 624, 360, 72)],
    ['above the downloads', area(), size, 96, box(636, 528, 360, 72)],
    [
      'on the part that the display shows',
      area({ rightInset: 120 }),
      size,
      0,
      box(516, 624, 360, 72),
    ],
    ['over the downloads in a low window', area({ height: 160 }), size, 96, box(636, 50, 360, 72)],
    ['cut by a lower one', area({ height: 100 }), size, 96, box(636, 50, 360, 46)],
    ['no wider than the limit', area(), { width: 900, height: 72 }, 0, box(476, 624, 520, 72)],
  ])('%s', (_where, content, stack, inset, expected) => {
    expect(placeToasts(content, stack, inset)).toEqual(expected);
  });
});

describe('the downloads bubble', () => {
  const size = { width: 384, height: 108 };
  it.each([
    ['docked', area(), null, box(612, 588, 384, 108)],
    [
      'docked beside what the display hides',
      area({ rightInset: 9 }),
      null,
      box(603, 588, 384, 108),
    ],
    ['where it was dragged', area(), { right: 100, bottom: 200 }, box(516, 392, 384, 108)],
    ['not above the strip', area(), { right: 0, bottom: 900 }, box(616, 50, 384, 108)],
    ['not below the window', area(), { right: 2000, bottom: -50 }, box(0, 592, 384, 108)],
  ])('%s', (_where, content, anchor, expected) => {
    expect(placeBubble(content, size, anchor)).toEqual(expected);
  });
});

describe('the find bar', () => {
  it.each([
    ['in the upper corner', area(), null, box(552, 50, 444, 72)],
    ['narrower in a narrow window', area({ width: 400 }), null, box(28, 50, 368, 72)],
    ['where it was dragged', area(), { x: 10.4, y: 200 }, box(10, 200, 444, 72)],
    ['inside the content', area(), { x: -500, y: 2000 }, box(0, 628, 444, 72)],
  ])('%s', (_where, content, dragged, expected) => {
    expect(placeFindBar(content, dragged)).toEqual(expected);
  });
});

it.each([
  [
    { width: 300.2, height: 64 },
    { width: 301, height: 64 },
  ],
  [{ width: 0, height: 64 }, null],
  [{ width: Infinity, height: 64 }, null],
])('takes %o as %o', (reported, size) => {
  expect(toViewSize(reported)).toEqual(size);
});
