import { isAccountOfPerson, legacyUuidOf } from '@common/accounts/identity';
import type { AccountRecord, AccountSite } from '@common/accounts/records';
import { siteHostsOf } from '@common/accounts/site-hosts';

interface SignInIds {
  installationId: string;
  userId: string;
}

type AccountChoice = { kind: 'existing'; accountUuid: string } | { kind: 'new' };

export function recordMatchesSignIn(account: AccountSite, ids: SignInIds): boolean {
  return legacyUuidOf(account) === textOf(ids);
}

function textOf({ installationId, userId }: SignInIds): string {
  return `${installationId}_${userId}`;
}

/** Somebody who signs in again keeps their account, and with it its partition. */
export function chooseAccountForSignIn(
  accounts: readonly AccountRecord[],
  ids: SignInIds,
): AccountChoice {
  const known = findStoredAccount(accounts, textOf(ids));
  return known ? { kind: 'existing', accountUuid: known.uuid } : { kind: 'new' };
}

function findStoredAccount(
  accounts: readonly AccountRecord[],
  legacyUuid: string,
): AccountRecord | undefined {
  return accounts.find((stored) => stored.uuid && isAccountOfPerson(stored, legacyUuid));
}

/** The host of the same person's stored account, when this record would take it to another one. */
export function formerHostOf(
  accounts: readonly AccountRecord[],
  account: AccountSite,
): string | null {
  const stored = findStoredAccount(accounts, legacyUuidOf(account));
  const [former = null] = stored ? siteHostsOf(stored) : [];
  return former === siteHostsOf({ account })[0] ? null : former;
}
