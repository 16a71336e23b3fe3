import { expect, it } from 'vitest';
import { placeMenu } from './menu-placement';
import { placeTooltip, type TooltipPosition } from './tooltip-placement';

const page = { width: 1000, height: 800 };

function box(left: number, top: number, width = 100, height = 20) {
  return { left, top, width, height, right: left + width, bottom: top + height };
}

/** A tooltip of 60 × 30 with shifts of 5 and 7. */
it.each<[TooltipPosition, number, number]>([
  ['top', 425, 362],
  ['bottom', 425, 435],
  ['left', 332, 395],
  ['right', 513, 395],
  ['top-right', 505, 362],
  ['top-left', 340, 362],
  ['bottom-right', 505, 435],
  ['bottom-left', 340, 435],
  ['bottom-start', 405, 435],
])('places a tooltip at the %s', (position, left, top) => {
  const size = { width: 60, height: 30 };
  expect(placeTooltip(position, box(400, 400), size, page, { x: 5, y: 7 })).toEqual({ left, top });
});

it.each([
  ['left edge', 'top', box(0, 400, 20), 300, 30, { left: 8, top: 362 }],
  ['right edge', 'top', box(980, 400, 20), 300, 30, { left: 692, top: 362 }],
  ['top edge', 'top', box(400, 20), 100, 30, { left: 400, top: 48 }],
  ['bottom edge', 'bottom', box(400, 770), 100, 30, { left: 400, top: 732 }],
  ['no room above or below', 'right', box(400, 400), 100, 790, { left: 508, top: 8 }],
] as const)(
  'keeps a tooltip in the window: %s',
  (_name, position, anchor, width, height, place) => {
    expect(placeTooltip(position, anchor, { width, height }, page)).toEqual(place);
  },
);

it.each([
  [100, 1000, 102],
  [950, 1000, 748],
  // Neither side has room…
  [150, 300, 8],
  [100, 300, 92],
  // …nor has the window.
  [50, 150, 8],
])('places a menu of 200 at %i of %i', (point, space, left) => {
  const menu = { width: 200, height: 50 };
  const place = placeMenu(box(point, 10, 0, 0), menu, { width: space, height: 800 });
  expect(place).toEqual({ left, top: 12 });
});
