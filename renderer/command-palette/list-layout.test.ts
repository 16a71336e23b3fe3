import type { PaletteGroup, PaletteItem } from '@common/tabs/records';
import { expect, it } from 'vitest';
import { heightOf, placeRows, scrollToShow } from './list-layout';

const items = (['Timer', 'Timer', 'Tabs', 'Tabs'] satisfies PaletteGroup[]).map(
  (group, index): PaletteItem => ({ id: `${index}`, command: '', label: '', group }),
);

it('puts a heading above the first row of each group', () => {
  const rows = placeRows(items, true);
  expect(rows.map(({ top, heading }) => [top, heading])).toEqual([
    [34, 'Timer'],
    [68, null],
    [130, 'Tabs'],
    [164, null],
  ]);
  expect(heightOf(rows)).toBe(204);
  expect(heightOf(placeRows(items, false))).toBe(148);
});

it.each([
  ['leaves a row in view where it is', 1, 20, 20],
  ['shows the first row with its heading', 0, 90, 0],
  ['shows the last row whole', 3, 0, 104],
  ['goes up no further than it must', 2, 140, 96],
])('%s', (_case, index, scrollTop, expected) => {
  const row = placeRows(items, true)[index];
  expect(row && scrollToShow(row, { scrollTop, height: 100 })).toBe(expected);
});
