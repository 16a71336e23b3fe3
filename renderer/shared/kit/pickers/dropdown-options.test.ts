import { describe, expect, it } from 'vitest';
import {
  filterSections,
  firstHighlight,
  moveHighlight,
  readSections,
  type DropdownEntry,
} from './dropdown-options';

const KEYS = {
  value: 'id',
  label: 'name',
  disabled: 'off',
  group: 'team',
  groupOptions: 'people',
};

const ENTRIES: DropdownEntry[] = [
  'Anyone',
  7,
  { team: 'Design', people: [{ id: 1, name: 'Ada Lin' }, 'Bo'] },
  { team: '', people: [{ id: '2', name: 'Cy', off: 1 }] },
  { team: 'Empty' },
  { id: 3, name: 'Dana' },
];

/** Headings in brackets, options by label. */
const read = (entries: DropdownEntry[], filter = '') =>
  filterSections(readSections(entries, KEYS), filter).flatMap(({ heading, options }) => [
    ...(heading === null ? [] : [`[${heading}]`]),
    ...options.map(({ label }) => label),
  ]);

it.each([
  ['', ['Anyone', '7', '[Design]', 'Ada Lin', 'Bo', '[]', 'Cy', 'Dana']],
  ['AN', ['Anyone', 'Dana']],
  [' l', ['[Design]', 'Ada Lin']],
  ['design', []],
])('filters groups and other entries by "%s"', (filter, shown) => {
  expect(read(ENTRIES, filter)).toEqual(shown);
});

it.each([
  ['jose', 'José García'],
  ['müller', 'Mu\u0308ller'],
  ['istanbul', 'İstanbul'],
  ['ışık', 'IŞIK'],
  ['STRASSE', 'Straße'],
  ['lodz', 'Łódź'],
  ['sigurdur', 'Sigurður'],
  ["client's", 'Client’s site'],
  ['королев', 'Королёв'],
  ['αθηνα', 'Αθήνα'],
  ['acme web', 'Acme\u00a0Web'],
])('finds by "%s" also %s', (typed, name) => {
  expect(read(['Dana', name], typed)).toEqual([name]);
});

it.each([
  ['thúy', ['Thùy', 'Thúy'], ['Thúy', 'Thùy']],
  ['가', ['강남', '가구'], ['가구']],
  // Nobody has to type the accent.
  ['andre', ['André', 'Andrea'], ['André', 'Andrea']],
])('begins with what is written as "%s"', (typed, names, shown) => {
  expect(read(names, typed)).toEqual(shown);
});

describe('the highlight', () => {
  const optionsOf = (disabled: string) =>
    [...disabled].map((mark, value) => ({
      value,
      label: '',
      searchText: '',
      isDisabled: mark === 'x',
    }));

  it.each([
    ['xoo', 2, 2],
    ['xoo', 0, 1],
    ['oo', undefined, 0],
    ['xx', 1, -1],
    ['', 0, -1],
  ])('starts in %s, with %s chosen, at %i', (options, chosen, position) => {
    expect(firstHighlight(optionsOf(options), chosen)).toBe(position);
  });

  it('tells a number from its text', () => {
    expect(firstHighlight(optionsOf('oo'), '1')).toBe(0);
  });

  it.each([
    ['oxo', 0, 'ArrowDown', 2],
    ['oxo', 2, 'ArrowDown', 2],
    ['oxo', 1, 'ArrowDown', 0],
    ['oxo', 2, 'ArrowUp', 0],
    ['oxo', 0, 'ArrowUp', 0],
    ['oxo', 1, 'ArrowUp', 2],
    ['xox', -1, 'Home', 1],
    ['oox', 0, 'End', 1],
    ['xx', 1, 'End', 1],
    ['oo', 0, 'a', undefined],
  ])('goes in %s from %i with %s to %s', (options, from, key, to) => {
    expect(moveHighlight(optionsOf(options), from, key)).toBe(to);
  });
});
