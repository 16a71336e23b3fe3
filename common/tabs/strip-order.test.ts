import { expect, it } from 'vitest';
import { focusedTabIndexAfterKey, tabsInStripOrder, tabToActivate } from './strip-order';

const tab = (id: string, pinned = false) => ({ id, isHomeTab: false, pinned });

it('shows Home first, else the first tab that is not pinned', () => {
  const ids = (tabs: ReturnType<typeof tab>[]) => tabsInStripOrder(tabs).map(({ id }) => id);
  expect(ids([tab('1', true), tab('2'), tab('home')])).toEqual(['home', '1', '2']);
  expect(ids([tab('1', true), tab('2'), tab('3')])).toEqual(['2', '1', '3']);
  expect(ids([tab('1', true), tab('2', true)])).toEqual(['1', '2']);
});

it.each<[string, string | null, number | undefined, string | null]>([
  ['next-tab', 'b', undefined, 'home'],
  ['next-tab', null, undefined, 'home'],
  ['previous-tab', 'home', undefined, 'b'],
  ['previous-tab', 'b', undefined, 'a'],
  ['go-to-tab', 'home', 1, 'a'],
  ['go-to-tab', 'b', 5, null],
  ['go-to-tab', 'b', undefined, null],
  ['last-tab', 'home', undefined, 'b'],
  ['last-tab', 'b', undefined, null],
  ['new-tab', 'b', undefined, null],
])('%s with %s shown (index %s) shows %s', (command, active, index, expected) => {
  expect(tabToActivate(['home', 'a', 'b'], active, { command, index })).toBe(expected);
});

it('has nothing to show in an empty strip, and no other tab beside the only one', () => {
  expect(tabToActivate([], null, { command: 'next-tab' })).toBeNull();
  expect(tabToActivate(['home'], 'home', { command: 'next-tab' })).toBeNull();
});

it.each([
  ['ArrowRight', [1, 2, 2]],
  ['ArrowLeft', [0, 0, 1]],
  ['Home', [0, 0, 0]],
  ['End', [2, 2, 2]],
  ['a', [-1, -1, -1]],
])('moves the focus with %s', (key, places) => {
  expect([0, 1, 2].map((index) => focusedTabIndexAfterKey(key, index, 3))).toEqual(places);
  expect(focusedTabIndexAfterKey(key, 0, 0)).toBe(-1);
});
