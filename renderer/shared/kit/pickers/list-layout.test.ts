import { expect, it } from 'vitest';
import { readSections } from './dropdown-options';
import { contentHeight, placeSections, rowsWithin, scrollToShow } from './list-layout';

const KEYS = {
  value: 'value',
  label: 'label',
  disabled: '',
  group: 'group',
  groupOptions: 'options',
};

/** Two rows, then a heading (28 px) with three; a row has 32 px, and 4 px are free at both ends. */
const placed = placeSections(
  readSections(['a', 'b', { group: 'More', options: ['c', 'd', 'e'] }], KEYS),
);

it.each([
  [0, 10, ['a']],
  [36, 68, ['b']],
  [60, 97, ['b', 'c']],
  [150, 900, ['d', 'e']],
])('draws from %i to %i px the rows %j', (from, to, labels) => {
  const rows = placed.flatMap((section) => rowsWithin(section, from, to));
  expect(rows.map(({ option }) => option.label)).toEqual(labels);
});

it.each([
  ['a row above the view', 0, 100, 0],
  ['a row under the heading that sticks', 2, 120, 64],
  ['a row in view', 3, 90, 90],
  ['the last row', 4, 0, 100],
])('scrolls to %s', (_name, position, scrollTop, target) => {
  expect(contentHeight(placed)).toBe(196);
  expect(scrollToShow(placed, position, { scrollTop, height: 96 })).toBe(target);
});
