import type { AccountRecord, AccountSite } from '@common/accounts/records';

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
  const legacyUuid = `${ids.installationId}_${ids.userId}`;
  const known = accounts.find(
    ({ uuid, legacyUuid: stored, account }) =>
      uuid && (stored === legacyUuid || (account && recordMatchesSignIn(account, ids))),
  );
  return known ? { kind: 'existing', accountUuid: known.uuid } : { kind: 'new' };
}
