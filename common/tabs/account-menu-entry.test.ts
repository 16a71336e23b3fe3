import { expect, it } from 'vitest';
import type { AccountRecord } from '../accounts/records';
import { toAccountMenuEntry } from './account-menu-entry';

it('shows an account with whatever is known of it', () => {
  const installation = { name: 'Studio', url: 'https://studio.lumivane.example/' };
  const user = { firstName: '', lastName: 'Quist', email: 'ada@studio.example', avatar: 'a.png' };
  const known = {
    uuid: 'a',
    account: { installation, user },
    branding: { theme: { color: null } },
    preferences: { brandingColor: '#4461d7' },
  } as AccountRecord;
  expect(toAccountMenuEntry(known)).toEqual({
    ...installation,
    uuid: 'a',
    userName: 'Quist',
    email: user.email,
    avatar: user.avatar,
    color: '#4461d7',
  });

  expect(toAccountMenuEntry({ uuid: 'b' } as AccountRecord)).toEqual({
    uuid: 'b',
    name: 'Unknown account',
    url: '',
    userName: '',
    email: '',
    avatar: null,
    color: null,
  });
});
