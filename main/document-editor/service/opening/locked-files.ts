import type { AccountRecord } from '@common/accounts/records';

import type { FileRecord } from '../../files/file-record';

/** A lock by the person this young proves the click. */
export const RECENT_LOCK_WINDOW_MS = 300_000;

/** The lock that a click takes may be this much older than the link's arrival. */
const JUST_LOCKED_MS = 30_000;
/** The newest lock is surely the one that was meant when it leads by this much. */
const CLEAR_LEAD_MS = 20_000;

/** A file that the person has locked, and that a link without a name may mean. */
export interface LockCandidate {
  account: AccountRecord;
  file: FileRecord;
}

/** "fresh": locked by the click that led here. "older": locked at some time. */
export type PickKind = 'fresh' | 'older';

const lockTime = ({ file }: LockCandidate): number => Date.parse(file.lockedAt ?? '') || 0;

/** `arrivedAt` in the clock of the service. */
export const isJustLocked = (candidate: LockCandidate, arrivedAt: number): boolean =>
  lockTime(candidate) >= arrivedAt - JUST_LOCKED_MS;

export const isRecentlyLocked = (candidate: LockCandidate, serverNow: number): boolean =>
  serverNow - lockTime(candidate) < RECENT_LOCK_WINDOW_MS;

/** A link that names a version can't mean a file that never had it. */
export const hasVersion = ({ file }: LockCandidate, version: number): boolean =>
  version === 0 || (file.latestVersion ?? 0) >= version;

/** One file, or those among which the person has to choose, the latest locked first. */
export function narrow(
  candidates: readonly LockCandidate[],
  {
    kind,
    version,
    isOpen,
  }: { kind: PickKind; version: number; isOpen(candidate: LockCandidate): boolean },
): LockCandidate[] {
  const preferred = preferring(candidates, (one) => isOpen(one) === (kind === 'older'));
  const left = preferring(preferred, ({ file }) => version > 0 && file.latestVersion === version);
  const sorted = left.toSorted((one, other) => lockTime(other) - lockTime(one));
  const [newest, next] = sorted;
  const isClear =
    kind === 'fresh' && newest && next && lockTime(newest) - lockTime(next) >= CLEAR_LEAD_MS;
  return isClear ? [newest] : sorted;
}

function preferring<Item>(items: readonly Item[], test: (item: Item) => boolean): readonly Item[] {
  const preferred = items.filter(test);
  return preferred.length > 0 ? preferred : items;
}
