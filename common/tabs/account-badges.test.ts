import { expect, it } from 'vitest';
import type { AccountMenuEntry } from '../accounts/records';
import {
  badgeCandidates,
  lookAlikeSiteBadges,
  stripHasMixedAccounts,
  tabShowsAvatar,
} from './account-badges';

const account = (uuid: string, name: string, color: string, url = ''): AccountMenuEntry => ({
  uuid,
  name,
  url: url || `https://${uuid}.lumivane.example/`,
  userName: '',
  email: '',
  avatar: null,
  color,
});

it.each([
  ['Acme Studio', 'https://www.north.example/', ['AS', 'NO']],
  ['élan', 'https://10.0.0.1/', ['ÉL']],
  ['***', 'no address', []],
])('proposes letters for %s', (name, url, candidates) => {
  expect(badgeCandidates({ name, url })).toEqual(candidates);
});

it('gives badges to the accounts that look alike, each its own', () => {
  const badges = lookAlikeSiteBadges([
    account('ac1', 'Acme', '#ff0000'),
    account('south', 'South', '#00ff00'),
    account('ac2', ' ACME', '#0000ff'),
    account('east', 'East', 'teal'),
    account('west', 'West', 'teal'),
    account('moss', 'Moss', '#00f000'),
  ]);
  expect([...badges]).toEqual([
    ['ac1', 'AC'],
    ['south', 'SO'],
    ['ac2', 'A2'],
    ['moss', 'MO'],
  ]);
});

it('shows avatars on the pages of other accounts alone', () => {
  const tab = { id: '1', isHomeTab: false, type: null, accountUuid: 'acme' };
  expect(tabShowsAvatar(tab, 'north')).toBe(true);
  expect(tabShowsAvatar(tab, 'acme')).toBe(false);
  expect(tabShowsAvatar({ ...tab, type: 'external' }, 'north')).toBe(false);
  expect(tabShowsAvatar({ ...tab, isHomeTab: true }, 'north')).toBe(false);

  const other = { ...tab, accountUuid: 'north' };
  expect(stripHasMixedAccounts([tab, other])).toBe(true);
  expect(stripHasMixedAccounts([tab, { ...other, type: 'time-assistant' }])).toBe(false);
  expect(stripHasMixedAccounts([tab, { ...tab, accountUuid: null }])).toBe(false);
});
