import type { AccountRecord } from '@common/accounts/records';
import { setTimeout as pause } from 'node:timers/promises';

import { recentLocksBy } from '../../files/files-api';
import type { EditorTools } from '../tools';
import {
  hasVersion,
  isJustLocked,
  isRecentlyLocked,
  RECENT_LOCK_WINDOW_MS,
  type LockCandidate,
  type PickKind,
} from './locked-files';

const POLLS_MS = [0, 1000, 2000, 4000];

interface FoundLocks {
  kind: PickKind;
  candidates: LockCandidate[];
  intentProven: boolean;
  inconclusive: boolean;
}

interface SeenLock extends LockCandidate {
  /** The service's time and the computer's when the lock was seen. */
  serverNow: number;
  seenAt: number;
}

/**
 * The files that the person may have clicked. The service may tell of a lock a moment after the click
 * that took it, and of some only in the full list.
 */
export async function findLockedFiles(
  accounts: readonly AccountRecord[],
  { version, arrivedAt }: { version: number; arrivedAt: number },
  log: EditorTools['log'],
): Promise<FoundLocks> {
  let inconclusive = false;
  let recent: SeenLock[] = [];
  for (const wait of POLLS_MS) {
    if (wait > 0) await pause(wait);
    const search = await locksOf(accounts, RECENT_LOCK_WINDOW_MS, version);
    inconclusive ||= search.inconclusive;
    recent = search.locks;
    const justLocked = recent.filter((lock) =>
      isJustLocked(lock, arrivedAt + lock.serverNow - lock.seenAt),
    );
    if (justLocked.length === 0) continue;
    return { kind: 'fresh', candidates: justLocked, intentProven: true, inconclusive };
  }
  if (recent.length > 0) {
    return { kind: 'fresh', candidates: recent, intentProven: true, inconclusive };
  }

  const all = await locksOf(accounts, Infinity, version);
  inconclusive ||= all.inconclusive;
  const missed = all.locks.filter((lock) => isRecentlyLocked(lock, lock.serverNow));
  if (missed.length === 0) {
    return { kind: 'older', candidates: all.locks, intentProven: false, inconclusive };
  }
  const count = missed.length;
  log('INFO', 'A recent lock was found only in the full list', { count });
  return { kind: 'fresh', candidates: missed, intentProven: true, inconclusive };
}

async function locksOf(
  accounts: readonly AccountRecord[],
  windowMs: number,
  version: number,
): Promise<{ locks: SeenLock[]; inconclusive: boolean }> {
  const answers = await Promise.all(
    accounts.map(async (account) => ({ account, found: await recentLocksBy(account, windowMs) })),
  );
  const seenAt = Date.now();
  const locks = answers.flatMap(({ account, found }) =>
    found.files.map((file) => ({ account, file, serverNow: found.serverNow ?? seenAt, seenAt })),
  );
  return {
    locks: locks.filter((lock) => hasVersion(lock, version)),
    inconclusive: answers.some(({ found }) => found.ok && found.inconclusive),
  };
}
