import { expect, it } from 'vitest';
import { drawnRows, LOG_ROW_HEIGHT, topOf } from './log-layout';

const ROW = LOG_ROW_HEIGHT;
const view = { height: 10 * ROW, count: 50_000, open: new Map<number, number>() };

it.each([
  ['the start', 0, new Map(), 0, 21],
  ['the middle', 1000 * ROW, new Map(), 990, 1021],
  ['the end', 49_990 * ROW, new Map(), 49_980, 50_000],
  ['below open details', 1000 * ROW + 90, new Map([[3, 90]]), 990, 1021],
  ['above open details', 1000 * ROW, new Map([[40_000, 90]]), 990, 1021],
  ['inside open details', 6 * ROW, new Map([[3, 50 * ROW]]), 0, 14],
])('draws what is in view at %s', (_place, scrollTop, open, first, end) => {
  expect(drawnRows({ ...view, scrollTop, open })).toEqual({ first, end });
});

it('keeps the whole as high as its rows and details', () => {
  expect(topOf(100, new Map([[3, 90]]))).toBe(100 * ROW + 90);
});
