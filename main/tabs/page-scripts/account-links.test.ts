import type { AccountRecord } from '@common/accounts/records';
import { expect, it } from 'vitest';
import { matchAccountLink } from './account-links';

const accountOf = (uuid: string, url: string, apiEndPoint = url): AccountRecord =>
  ({ uuid, account: { installation: { url, apiEndPoint } } }) as AccountRecord;

const ACCOUNTS = [
  accountOf('insecure', 'http://plain.example/'),
  accountOf('acme', 'https://work.acme.example/', 'https://acme.example:8443/'),
  accountOf('acme-again', 'https://work.acme.example/'),
];

it.each([
  [
    ' https://work.acme.example/app/tasks/7?a=1#b\n',
    'acme',
    'https://work.acme.example/app/tasks/7?a=1#b',
  ],
  ['work.acme.example/app', 'acme', 'https://work.acme.example/app'],
  ['HTTPS://acme.example:8443', 'acme', 'https://acme.example:8443/'],
])('finds the account of %j', (text, accountUuid, url) => {
  expect(matchAccountLink(text, ACCOUNTS, 'other')).toEqual({ url, accountUuid });
});

it('prefers the current account', () => {
  const link = matchAccountLink('work.acme.example', ACCOUNTS, 'acme-again');
  expect(link?.accountUuid).toBe('acme-again');
});

it.each([
  '',
  'https://elsewhere.example/',
  'http://work.acme.example/app',
  'http://plain.example/',
  'https://acme.example/',
  'https://me:secret@work.acme.example/',
  'https://work.acme.example/app/SSO/start',
  'https://work.acme.example/%6Cogin',
  'https://work.acme.example/%',
  'https://work.acme.example/app tasks',
  'javascript:alert(1)',
  `https://work.acme.example/${'x'.repeat(2048)}`,
])('opens nothing for %j', (text) => {
  expect(matchAccountLink(text, ACCOUNTS, 'acme')).toBeNull();
});
