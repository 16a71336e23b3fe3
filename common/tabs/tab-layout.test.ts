import { expect, it } from 'vitest';
import { rowsThatFit } from './overlay-limits';
import { scrollToRevealTab } from './tab-layout';

it.each([
  ['hidden on the left', { left: 110, right: 260 }, -18],
  ['hidden on the right', { left: 400, right: 550 }, 78],
  ['between the arrows', { left: 124, right: 476 }, 0],
])('scrolls to a tab %s', (_where, tab, offset) => {
  expect(scrollToRevealTab(tab, { left: 100, right: 500 }, 24)).toBe(offset);
});

it.each([
  [0, 1],
  [235, 1],
  [236, 2],
  [328, 3],
  [420, 4],
  [2000, 4],
])('shows in a height of %i pixels %i download cards', (height, cards) => {
  expect(rowsThatFit(height)).toBe(cards);
});
