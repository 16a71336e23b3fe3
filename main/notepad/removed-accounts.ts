import { legacyUuidOf } from '@common/accounts/identity';
import type { AccountRecord } from '@common/accounts/records';
import { isIdSet } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import { renameBlocking } from '@main/shared/files/busy-files';
import { writeStateFileSync } from '@main/shared/files/state-file';
import { log } from '@main/shared/logger';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

/** By person on a site, the ids that their removed accounts had. */
type RemovedAccounts = Partial<Record<string, string[]>>;

const listIn = (userFolder: string): string =>
  path.join(userFolder, 'notepad', 'removed-accounts.json');

/** The notes of a removed account stay under its id, and its person signs in again with another. */
export function noteRemovedAccount(userFolder: string, account: AccountRecord): void {
  const person = personOf(account);
  if (!person) return;
  const removed = readRemoved(userFolder);
  const ids = [...(removed[person] ?? []), ...(account.uuidsToCarryFrom ?? []), account.uuid];
  const list = listIn(userFolder);
  mkdirSync(path.dirname(list), { recursive: true });
  writeStateFileSync(list, JSON.stringify({ ...removed, [person]: [...new Set(ids)] }));
}

/** The ids that the account's person had before, on the same site; the last one first. */
export function formerIdsOf(userFolder: string, account: AccountRecord): string[] {
  const ids = readRemoved(userFolder)[personOf(account) ?? ''] ?? [];
  return ids.filter((id) => id !== account.uuid).reverse();
}

/** Records of older versions can lack the ids, and then tell nobody apart. */
function personOf({ account, legacyUuid }: AccountRecord): string | undefined {
  const hasIds = isIdSet(account.installation.id) && isIdSet(account.user.id);
  return hasIds ? legacyUuidOf(account) : legacyUuid;
}

/** A damaged list is set aside, or nobody who is removed from then on would get their notes back. */
function readRemoved(userFolder: string): RemovedAccounts {
  const list = listIn(userFolder);
  if (!existsSync(list)) return {};
  const removed = parse(readFileSync(list, 'utf8'));
  if (removed) return removed;
  const copy = `${list}.corrupt-${Date.now()}`;
  renameBlocking(list, copy);
  log('WARN', 'Notepad', 'The list of removed accounts could not be read; it was kept', { copy });
  return {};
}

function parse(text: string): RemovedAccounts | null {
  try {
    const stored: unknown = JSON.parse(text);
    return isRecord(stored) ? (stored as RemovedAccounts) : null;
  } catch {
    return null;
  }
}
