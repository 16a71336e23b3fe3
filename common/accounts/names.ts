import type { AccountRecord } from './records';

/** Empty when the account names no site. */
export function siteNameOf({ account }: Pick<AccountRecord, 'account'>): string {
  return account?.installation?.name ?? '';
}

/** First and last name; empty when the account names nobody. */
export function userNameOf({ account }: Pick<AccountRecord, 'account'>): string {
  const { firstName = '', lastName = '' } = account?.user ?? {};
  return `${firstName} ${lastName}`.trim();
}
