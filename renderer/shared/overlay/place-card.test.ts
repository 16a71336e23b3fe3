import { expect, it } from 'vitest';
import { placeCard } from './place-card';

const card = { width: 340, height: 300 };

it.each([
  ['below its button', { x: 20, y: 40 }, 800, 600, 20, 46],
  ['under the strip, in which the button lies', { x: 20, y: -12 }, 800, 600, 20, 6],
  ['within the right edge', { x: 790, y: 0 }, 800, 600, 452, 6],
  ['by its right side', { x: 790, y: 0, align: 'right' as const }, 800, 600, 450, 6],
  ['within the left edge', { x: 100, y: 0, align: 'right' as const }, 800, 600, 8, 6],
  ['in a page that is too small', { x: 50, y: 90 }, 200, 200, 8, 8],
])('places the card %s', (_case, anchor, width, height, left, top) => {
  expect(placeCard(anchor, card, { width, height })).toEqual({ left, top });
});
