import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { convertLumivaneTimerToLocal } from './service/service-timer';

/*
 * A time that was typed or counted here waits until the timer stops, or the line is back. Till then both sides count
 * alike, and what the service lacks stays the same: the time here is always the service's count and `uncountedThere`.
 * Where that isn't known, the time here holds, and the next answer that tells the service's count makes it known.
 */

/** Nobody types less, and the clocks may differ by some seconds. */
const LEAST_TYPED_SECONDS = 50;

/** What changes about a timer whose time begins to wait, or isn't what the service lacked before. */
export const waitingTime = (
  { pendingSync }: Pick<TimerRecord, 'pendingSync'>,
  uncountedThere?: number,
): Pick<TimerRecord, 'pendingSync' | 'uncountedThere'> => ({
  pendingSync: [...new Set([...pendingSync, 'time' as const])],
  uncountedThere,
});

/** The seconds that the service hasn't counted, if that is known. A new timer begins there at 0. */
export function uncountedOf(timer: LiveTimer): number | undefined {
  const { lumivaneTimerId, active, time, pendingSync, uncountedThere } = timer;
  if (!lumivaneTimerId) return active ? undefined : time;
  return pendingSync.includes('time') ? uncountedThere : 0;
}

/** What stays of a timer that is gone there: somebody may have logged what the service had of it. */
export function timeWithoutService(timer: LiveTimer): number {
  const isCountedThere = timer.pausedAt && timer.isCountedThere;
  const own = isCountedThere ? 0 : (uncountedOf(timer) ?? timer.time);
  return own > LEAST_TYPED_SECONDS ? own : 0;
}

/** Until when a timer's time here holds what it ran on the service. */
function countedUntil({ pendingSync, countedAt, startedAt, lastSyncedAt }: LiveTimer): number {
  // The app was closed, or showed another account.
  if (pendingSync.includes('time')) return Math.max(countedAt ?? NaN, Date.parse(startedAt ?? ''));
  // Since the service's answer other timers may have taken a while.
  return pendingSync.length === 0 ? Date.parse(lastSyncedAt ?? '') : NaN;
}

/** What changes about a timer that ran on the service alone until now. */
export function ranOn(timer: LiveTimer, now: number): Pick<LiveTimer, 'time' | 'countedAt'> {
  const unseen = Math.floor((now - countedUntil(timer)) / 1000);
  const { time, countedAt } = timer;
  return unseen > 0 ? { time: time + unseen, countedAt: now } : { time, countedAt };
}

/** No run has begun there since the service said that it rests. The clock may have been set meanwhile. */
function hasRested({ restedAt, startedAt }: LiveTimer, { lastStartedAt }: ServiceTimer): boolean {
  const startsApart = Math.abs(Date.parse(lastStartedAt ?? '') - Date.parse(startedAt ?? ''));
  return Boolean(restedAt) && startsApart < LEAST_TYPED_SECONDS * 1000;
}

/**
 * The service can't count faster than the clock, nor come to the same time by itself: somebody typed it there, or it
 * was sent from here, although no answer told that it arrived.
 */
function wasTypedThere(
  timer: LiveTimer,
  there: ServiceTimer,
  counted: number,
  now: number,
): boolean {
  const { lumivaneTimerId, active, time, uncountedThere, countedAt = NaN, restedAt } = timer;
  if (!lumivaneTimerId || uncountedThere === undefined) return false;
  const known = time - uncountedThere;
  // It may have run there unseen before a time was typed here.
  const knownAt = Math.min(countedAt, restedAt ?? countedAt);
  const isTypedSince = countedAt - knownAt > LEAST_TYPED_SECONDS * 1000;
  // Nobody knows which of two typed times is the later one: the longer holds.
  const mostTyped = isTypedSince ? Math.max(known, time) : known;
  const most = hasRested(timer, there) ? mostTyped : known + (now - knownAt) / 1000;
  // A clock that was set back meanwhile tells nothing.
  const isClockSound = now - countedAt > -LEAST_TYPED_SECONDS * 1000;
  const isSame = Math.abs(counted - time) < (active ? LEAST_TYPED_SECONDS : 1);
  const wasOther = Math.abs(uncountedThere) > LEAST_TYPED_SECONDS;
  return (isSame && wasOther) || (isClockSound && counted > most + LEAST_TYPED_SECONDS);
}

/** Of the seconds that the service has more than was known, those that surely were there when a time was typed here. */
function countedBeforeTyped(
  timer: LiveTimer,
  there: ServiceTimer,
  unseen: number,
  now: number,
): number {
  const { countedAt: typedAt = NaN, restedAt } = timer;
  if (hasRested(timer, there)) return Math.max(0, unseen);
  const startedAt = Date.parse(there.lastStartedAt ?? '');
  // A clock that was set meanwhile tells nothing.
  if (!(restedAt && startedAt > restedAt && typedAt <= now)) return 0;
  const ranUntilTyped = Math.min(unseen, (typedAt - startedAt) / 1000);
  const tooMuchSince = unseen - (now - typedAt) / 1000;
  return Math.floor(Math.max(0, ranUntilTyped, tooMuchSince));
}

/** What changes about a timer's time when the service tells what it has counted. */
export function withCountThere(
  timer: LiveTimer,
  there: ServiceTimer,
  now = Date.now(),
): Partial<LiveTimer> {
  const { time: counted, startedAt } = convertLumivaneTimerToLocal(there, '', now);
  const uncounted = uncountedOf(timer);
  if (uncounted === 0) return { time: counted };
  if (wasTypedThere(timer, there, counted, now)) {
    const pendingSync = timer.pendingSync.filter((field) => field !== 'time');
    const syncStatus = pendingSync.length > 0 ? 'error' : 'synced';
    const lastSyncedAt = new Date(now).toISOString();
    return { time: counted, pendingSync, uncountedThere: undefined, syncStatus, lastSyncedAt };
  }
  if (uncounted === undefined) {
    const ranUnseen = there.running && !timer.active;
    const time = ranUnseen ? ranOn({ ...timer, startedAt }, now).time : timer.time;
    return { time, countedAt: now, ...waitingTime(timer, time - counted) };
  }
  const withUnseen = counted + uncounted;
  // Whoever typed a time meant all of it until then.
  const before = countedBeforeTyped(timer, there, withUnseen - timer.time, now);
  // Somebody may have reset it there.
  const time = Math.max(0, withUnseen - before);
  return { time, countedAt: now, ...waitingTime(timer, time - counted) };
}
