import { describe, expect, it } from 'vitest';
import type { SavedTab } from './records';
import {
  canRenameTab,
  cleanTabName,
  customTitleFromInput,
  savedTabName,
  tabDisplayTitle,
  tabLabel,
  titleOrAddress,
} from './tab-names';

describe('the name for a page title', () => {
  it.each([
    ['Fix login form - Tasks - Website - Acme', 'Website - Tasks - Fix login form'],
    ['Fix login - ACME Corp', 'Fix login'],
    ['Acme', 'Acme'],
    ['Fix login', 'Fix login'],
    ['Well-known bugs - Website', 'Website - Well-known bugs'],
    ['', ''],
  ])('%j is %j', (title, shown) => {
    expect(tabDisplayTitle(title, 'acme')).toBe(shown);
  });

  it('keeps the order of the page when asked, and a Home title that is the account’s', () => {
    const title = 'Fix login - Website - Acme';
    expect(tabDisplayTitle(title, 'Acme', false, 'page-first')).toBe('Fix login - Website');
    expect(tabDisplayTitle('Acme - North', 'Acme - North', true)).toBe('Acme - North');
    expect(tabDisplayTitle('Acme - North', 'Acme - North')).toBe('North - Acme');
  });
});

it.each([
  ['  Sprint \n  board ', 'Sprint board'],
  [`${'x'.repeat(99)} cut off`, 'x'.repeat(99)],
  [' \t ', null],
  [42, null],
])('cleans the name %j to %j', (typed, name) => {
  expect(cleanTabName(typed)).toBe(name);
});

it.each([
  ['Time', 'Time'],
  ['Loading…', 'acme.example/app/time#/today'],
  ['', 'acme.example/app/time#/today'],
])('calls a page titled %j "%s"', (title, name) => {
  const url = 'https://acme.example/app/time?token=1#/today';
  expect(titleOrAddress({ title, url })).toBe(name);
});

it('takes the page’s own title for no name', () => {
  expect(customTitleFromInput(' Fix  login ', 'Fix login')).toBeNull();
  expect(customTitleFromInput('Login', 'Fix login')).toBe('Login');
  expect(tabLabel({ title: 'Fix - Web', customTitle: ' ' }, null)).toBe('Web - Fix');
  expect(tabLabel({ title: 'Fix - Web', customTitle: 'Login' }, null)).toBe('Login');
});

it.each<[string, Partial<SavedTab>, boolean]>([
  ['a page of the site', {}, true],
  ['an outside page', { type: 'external' }, true],
  ['the Time Assistant', { type: 'time-assistant' }, false],
  ['Home', { isHomeTab: true }, false],
  ['a restored Home', { id: 'home' }, false],
])('names %s: %j', (_what, fields, canBeNamed) => {
  const tab = { id: '1', isHomeTab: false, type: null, customTitle: ' Mine ', ...fields };
  expect(canRenameTab(tab)).toBe(canBeNamed);
  expect(savedTabName(tab)).toEqual(canBeNamed ? { customTitle: 'Mine' } : {});
});
