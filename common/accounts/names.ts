import type { AccountRecord } from './records';

/** Empty when the account names no site. A restored backup may hold something else than a text there. */
export function siteNameOf({ account }: Pick<AccountRecord, 'account'>): string {
  const name: unknown = account?.installation?.name;
  return typeof name === 'string' ? name : '';
}

/** First and last name; empty when the account names nobody. */
export function userNameOf({ account }: Pick<AccountRecord, 'account'>): string {
  const { firstName = '', lastName = '' } = account?.user ?? {};
  return `${firstName} ${lastName}`.trim();
}
