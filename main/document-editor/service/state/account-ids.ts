import type { AccountRecord } from '@common/accounts/records';
import type { PendingUnlock } from '@common/document-editor/records';

/** Names a person on a site, whatever id the account has now. */
export type OfAccount = Pick<PendingUnlock, 'accountUuid' | 'installationId' | 'userId'>;

/** The ids under which an account's files are kept. */
export function accountIds({ uuid, account }: AccountRecord): OfAccount {
  const { installation, user } = account;
  return { accountUuid: uuid, installationId: String(installation.id), userId: String(user.id) };
}
