import { expect, it } from 'vitest';
import { buildTabMenuItems, tabsClosedByCloseOthers } from './tab-menu';

type MenuTab = Parameters<typeof buildTabMenuItems>[0];

const tab = (id: string, more: Partial<MenuTab> = {}): MenuTab => ({
  id,
  isHomeTab: false,
  type: null,
  pinned: false,
  customTitle: null,
  ...more,
});
const home = tab('1', { isHomeTab: true });
const kept = tab('2', { pinned: true, customTitle: 'Mine' });
const plain = tab('3');
const assistant = tab('4', { type: 'time-assistant' });
const strip = [home, kept, plain, assistant];

/** "|" stands for a line before the item, brackets for one that can't be chosen. */
const menuOf = (shown: MenuTab, tabs: MenuTab[]): string =>
  buildTabMenuItems(shown, tabs)
    .map(({ label, separatorBefore, disabled }) => {
      return (separatorBefore ? '| ' : '') + (disabled ? `(${label})` : label);
    })
    .join(', ');

it.each<[string, MenuTab, MenuTab[], string]>([
  [
    'a page',
    plain,
    strip,
    'Keep in all accounts, Rename…, | Reload, Duplicate, Paste link, | Close, Close others',
  ],
  [
    'a named page that all accounts keep',
    kept,
    [home, kept],
    'Stop keeping in all accounts, Rename…, Use page title, | Reload, Duplicate, Paste link, | Close, (Close others)',
  ],
  ['Home', home, strip, 'Reload, Duplicate, Paste link, | Close others'],
  ['the Time Assistant', assistant, strip, 'Reload, | Close, Close others'],
])('offers on %s what can be done with it', (_what, shown, tabs, menu) => {
  expect(menuOf(shown, tabs)).toBe(menu);
});

it('spares Home and the tabs that all accounts keep when it closes the others', () => {
  expect(tabsClosedByCloseOthers(strip, home.id)).toEqual([plain, assistant]);
  expect(tabsClosedByCloseOthers(strip, plain.id)).toEqual([assistant]);
});
