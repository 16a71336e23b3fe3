import { expect, it } from 'vitest';
import type { SavedTab } from './records';
import {
  canPinTab,
  isPinnedElsewhere,
  isPinnedSavedHome,
  mergePinnedTabs,
  pinFromSavedHome,
  withHomeTabBeforePins,
} from './tab-pins';

const tab = (id: string, more: Partial<SavedTab> = {}): SavedTab => ({
  id,
  url: `https://acme.lumivane.example/${id}`,
  title: id,
  isHomeTab: false,
  projectColor: null,
  type: null,
  accountUuid: 'acme',
  order: 0,
  ...more,
});
const ids = (tabs: SavedTab[]): string[] => tabs.map(({ id }) => id);

it.each<[string, Partial<SavedTab>, boolean]>([
  ['a page of the site', {}, true],
  ['Home', { isHomeTab: true }, false],
  ['a restored Home', { id: 'home' }, false],
  ['the Time Assistant', { type: 'time-assistant' }, false],
  ['an outside page', { type: 'external' }, false],
])('keeps %s in all accounts: %s', (_what, fields, canPin) => {
  const pinned = tab('1', { pinned: true, ...fields });
  expect(canPinTab(pinned)).toBe(canPin);
  expect(isPinnedElsewhere(pinned, 'other')).toBe(canPin);
  expect(isPinnedElsewhere(pinned, 'acme')).toBe(false);
  expect(isPinnedElsewhere({ ...pinned, accountUuid: null }, 'other')).toBe(false);
});

it('puts pins back where they stood, behind Home', () => {
  const [home, a, b] = [tab('home', { isHomeTab: true }), tab('a'), tab('b')];
  const [p, q, r] = [tab('p'), tab('q'), tab('r')];
  expect(ids(mergePinnedTabs([home, a, b], [r, q, p], { p: 0, q: 5 }))).toEqual([
    'home',
    'p',
    'a',
    'b',
    'q',
    'r',
  ]);
  expect(ids(mergePinnedTabs([a, b], [p], { p: 0 }))).toEqual(['p', 'a', 'b']);
  expect(ids(mergePinnedTabs([], [p, q, r], { r: 1, q: 0, p: 0.5 }))).toEqual(['q', 'r', 'p']);
});

it('makes a pinned Home a pin of its owner', () => {
  const home = tab('home', { isHomeTab: true, pinned: true });
  expect(isPinnedSavedHome(home)).toBe(true);
  const pin = pinFromSavedHome(home, 'north');
  expect(pin).toMatchObject({ id: 'pinned-root-north', isHomeTab: false, accountUuid: 'north' });
  expect(isPinnedElsewhere(pin, 'acme')).toBe(true);
  expect(pinFromSavedHome({ ...home, id: '17' }, 'north').id).toBe('17');
});

it('begins a list of pins with Home, and leaves other lists alone', () => {
  const source = { url: 'https://acme.lumivane.example/', title: 'Acme', accountUuid: 'acme' };
  const pin = tab('a', { pinned: true });
  const completed = withHomeTabBeforePins([pin, tab('b')], source);
  expect(completed[0]).toMatchObject({ ...source, id: 'home', isHomeTab: true });
  expect(completed.map(({ id, order }) => [id, order])).toEqual([
    ['home', 0],
    ['a', 1],
    ['b', 2],
  ]);
  for (const tabs of [[tab('home'), pin], [tab('a')], []]) {
    expect(withHomeTabBeforePins(tabs, source)).toBe(tabs);
  }
});
