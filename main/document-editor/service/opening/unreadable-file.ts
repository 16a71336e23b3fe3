import type { AccountRecord } from '@common/accounts/records';
import { accountLabel } from '../../files/account-site';

/** Stands over such sentences. */
export const COULD_NOT_OPEN = "Couldn't open the file";

export const OUT_OF_SIGHT = "It doesn't exist, or your Lumivane account can't see it.";

/** Why a file's record could not be read. */
export function unreadableSentence(status: number, account: AccountRecord): string {
  if (status === 403 || status === 404) return OUT_OF_SIGHT;
  return status === 401
    ? `Your sign-in to ${accountLabel(account)} has expired. Sign in again in this app, then click Edit File.`
    : "Lumivane didn't answer. Check your connection and click Edit File again.";
}
