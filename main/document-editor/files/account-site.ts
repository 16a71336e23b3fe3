import type { AccountRecord } from '@common/accounts/records';
import { parseAddress } from '@common/sign-in/address';

/** Where an account's requests go. None without a secure address: files never travel in the clear. */
export function apiRoot({ account }: AccountRecord): string | null {
  const root = account?.installation?.apiEndPoint || account?.installation?.url || '';
  if (!/^https:\/\//i.test(root)) return null;
  return root.endsWith('/') ? root : `${root}/`;
}

export const installationHostOf = (account: AccountRecord): string | null =>
  parseAddress(apiRoot(account))?.hostname.toLowerCase() ?? null;

/** What the person reads. */
export const accountLabel = (account: AccountRecord): string =>
  account.account?.installation?.name || installationHostOf(account) || 'Lumivane';
