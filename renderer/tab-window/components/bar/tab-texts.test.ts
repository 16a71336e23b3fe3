import type { AccountMenuEntry } from '@common/accounts/records';
import type { StripTab } from '@common/tabs/records';
import { expect, it } from 'vitest';
import { tabTexts, type StripLook } from './tab-texts';

const beta = { uuid: 'beta', name: 'Beta' } as AccountMenuEntry;
const strip: StripLook = {
  color: '#0C0F1F',
  accountUuid: 'acme',
  accountName: 'Acme',
  hasMixedAccounts: true,
  entries: new Map([['beta', beta]]),
  badges: new Map(),
  nameOrder: 'project-first',
};
const tab: StripTab = {
  id: 't',
  url: '',
  title: 'Fix login - Website - Acme',
  isHomeTab: false,
  projectColor: null,
  type: null,
  accountUuid: 'acme',
  isLoading: false,
  pinned: false,
  customTitle: null,
  lastGoodUrl: null,
};
const foreign = { accountUuid: 'beta', title: 'Time - Beta' };

it.each<[string, Partial<StripTab>, { label: string; tooltip: string }]>([
  ['its own account', {}, { label: 'Website - Fix login', tooltip: tab.title }],
  ['another account', foreign, { label: 'Time', tooltip: 'Time - Beta (Beta)' }],
  [
    'another account, with a name of the user’s',
    { ...foreign, customTitle: ' My  hours ' },
    { label: 'My hours', tooltip: 'My hours\nTime - Beta (Beta)' },
  ],
  [
    'an account that is gone',
    { accountUuid: 'gone', title: 'Time - Gone' },
    { label: 'Gone - Time', tooltip: 'Time - Gone' },
  ],
  [
    'an outside page',
    { ...foreign, type: 'external' },
    { label: 'Beta - Time', tooltip: 'Time - Beta' },
  ],
])('names a tab of %s', (_name, fields, expected) => {
  expect(tabTexts({ ...tab, ...fields }, strip, false)).toMatchObject(expected);
});
