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
import { unreadableSentence } from './unreadable-file';

const POLLS_MS = [0, 1000, 2000, 4000];

interface FoundLocks {
  kind: PickKind;
  candidates: LockCandidate[];
  intentProven: boolean;
  inconclusive: boolean;
  /** Why no account could be asked; null when one answered. */
  obstacle: string | null;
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
    if (search.obstacle) break;
    const justLocked = recent.filter((lock) =>
      isJustLocked(lock, arrivedAt + lock.serverNow - lock.seenAt),
    );
    if (justLocked.length === 0) continue;
    return fresh(justLocked, inconclusive);
  }
  if (recent.length > 0) return fresh(recent, inconclusive);

  const all = await locksOf(accounts, Infinity, version);
  inconclusive ||= all.inconclusive;
  const missed = all.locks.filter((lock) => isRecentlyLocked(lock, lock.serverNow));
  if (missed.length === 0) {
    const { locks: candidates, obstacle } = all;
    return { kind: 'older', candidates, intentProven: false, inconclusive, obstacle };
  }
  const count = missed.length;
  log('INFO', 'A recent lock was found only in the full list', { count });
  return fresh(missed, inconclusive);
}

/** Files that were surely locked by the click. */
const fresh = (candidates: LockCandidate[], inconclusive: boolean): FoundLocks => ({
  kind: 'fresh',
  candidates,
  intentProven: true,
  inconclusive,
  obstacle: null,
});

async function locksOf(
  accounts: readonly AccountRecord[],
  windowMs: number,
  version: number,
): Promise<{ locks: SeenLock[]; inconclusive: boolean; obstacle: string | null }> {
  const answers = await Promise.all(
    accounts.map(async (account) => ({ account, found: await recentLocksBy(account, windowMs) })),
  );
  const seenAt = Date.now();
  const locks = answers.flatMap(({ account, found }) =>
    found.files.map((file) => ({ account, file, serverNow: found.serverNow ?? seenAt, seenAt })),
  );
  const obstacles = answers.flatMap(({ account, found }) =>
    found.ok ? [] : unreadableSentence(found.status, account),
  );
  return {
    locks: locks.filter((lock) => hasVersion(lock, version)),
    inconclusive: answers.some(({ found }) => found.ok && found.inconclusive),
    obstacle: obstacles.length === accounts.length ? (obstacles[0] ?? null) : null,
  };
}
