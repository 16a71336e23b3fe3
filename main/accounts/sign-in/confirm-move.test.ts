import type { AccountRecord, AccountSite } from '@common/accounts/records';
import { expect, it, vi } from 'vitest';
import { mayStoreAccount } from './confirm-move';

/** What a sign-in on the host learns of the person 9 of the installation 7. */
const signedInOn = (host: string, installationId = 7): AccountSite => {
  const url = `https://${host}/`;
  const installation = { id: installationId, name: '', url, apiEndPoint: url, code: '' };
  const user = { id: 9, firstName: '', lastName: '', email: '', avatar: '' };
  return { installation: { ...installation, region: 'US' }, user, EU: false };
};

const stored = { uuid: 'a', legacyUuid: '7_9', account: signedInOn('acme.lumivane.example') };

it.each([
  { account: signedInOn('acme.lumivane.example'), answer: 0, asks: false, stores: true },
  { account: signedInOn('evil.example', 8), answer: 0, asks: false, stores: true },
  { account: signedInOn('evil.example'), answer: 0, asks: true, stores: false },
  { account: signedInOn('new.lumivane.example'), answer: 1, asks: true, stores: true },
])(
  'stores an account at $account.installation.url: $stores',
  async ({ account, answer, asks, stores }) => {
    const prompt = vi.fn(async () => answer);
    const getAccounts = async (): Promise<AccountRecord[]> => [{ ...stored, _id: 'a' }];
    expect(await mayStoreAccount(account, { getAccounts, prompt })).toBe(stores);
    expect(prompt).toHaveBeenCalledTimes(asks ? 1 : 0);
  },
);
