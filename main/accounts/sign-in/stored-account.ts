import type { AccountRecord, AccountSite, Installation } from '@common/accounts/records';
import { parseAddress } from '@common/sign-in/address';

interface SignInIds {
  installationId: string;
  userId: string;
}

type AccountChoice = { kind: 'existing'; accountUuid: string } | { kind: 'new' };

/** Records of older versions may lack a part. */
export function recordMatchesSignIn(
  { installation, user }: Partial<AccountSite>,
  { installationId, userId }: SignInIds,
): boolean {
  return String(installation?.id) === installationId && String(user?.id) === userId;
}

/** Somebody who signs in again keeps their account, and with it its partition. */
export function chooseAccountForSignIn(
  accounts: readonly AccountRecord[],
  ids: SignInIds,
): AccountChoice {
  const known = findStoredAccount(accounts, ids);
  return known ? { kind: 'existing', accountUuid: known.uuid } : { kind: 'new' };
}

function findStoredAccount(
  accounts: readonly AccountRecord[],
  ids: SignInIds,
): AccountRecord | undefined {
  const legacyUuid = `${ids.installationId}_${ids.userId}`;
  return accounts.find(
    ({ uuid, legacyUuid: stored, account }) =>
      uuid && (stored === legacyUuid || (account && recordMatchesSignIn(account, ids))),
  );
}

/** The host of the same person's stored account, when this record would take it to another one. */
export function formerHostOf(
  accounts: readonly AccountRecord[],
  { installation, user }: AccountSite,
): string | null {
  const ids = { installationId: String(installation.id), userId: String(user.id) };
  const former = hostOf(findStoredAccount(accounts, ids)?.account?.installation);
  return former === hostOf(installation) ? null : former;
}

function hostOf({ apiEndPoint, url }: Partial<Installation> = {}): string | null {
  return parseAddress(apiEndPoint || url)?.hostname ?? null;
}
