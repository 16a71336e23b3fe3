import { isSameId, targetKey, type ServiceId } from '../service/ids';
import { isLocalDay } from '../time/local-day';
import type { ExistingTimelog, LogToCompare, MatchedTimelog } from './records';

/** When a new log counts as one that is already there. */
export const DUPLICATE_CHECK_RULES = {
  /** Logs with a start time match when they share at least this part of the shorter one. */
  minOverlapOfShorter: 0.5,
  /** Others may differ by this part of the longer one, or by some minutes if that is more. */
  durationTolerancePercent: 0.1,
  durationToleranceMinutes: 5,
  checkTimeoutMs: 2500,
  pageSize: 250,
};

const MINUTE_MS = 60_000;
const CLOCK_TIME = /^\d{1,2}:\d{2}$/;

/** Whether a log names what the check compares: a target, a day and some time. */
export function isComparable(payload: LogToCompare): boolean {
  return targetKey(payload) !== '' && payload.minutes > 0 && isLocalDay(payload.date);
}

/** The log on the service that a new one most likely repeats; of equals, the first. */
export function findBestTimelogMatch(
  payload: LogToCompare,
  timelogs: readonly ExistingTimelog[],
  userId: ServiceId | null,
): MatchedTimelog | null {
  if (!isComparable(payload)) return null;
  const log = { ...payload, key: targetKey(payload), startMs: startOf(payload) };
  let [best, bestScore]: [MatchedTimelog | null, number] = [null, 0];
  for (const timelog of timelogs) {
    const isOwn = timelog.userId === null || isSameId(timelog.userId, userId);
    if (!isOwn || targetKey(timelog) !== log.key || timelog.date !== log.date) continue;
    const { score, matchedBy } = similarity(log, timelog);
    if (score > bestScore) [best, bestScore] = [{ ...timelog, matchedBy }, score];
  }
  return best;
}

type TimeSpan = Pick<ExistingTimelog, 'startMs' | 'minutes'>;

/** Above 1 for logs that overlap, up to 1 for logs that only last about as long, else 0. */
function similarity(
  one: TimeSpan,
  other: TimeSpan,
): { score: number; matchedBy: MatchedTimelog['matchedBy'] } {
  const { minOverlapOfShorter, durationTolerancePercent, durationToleranceMinutes } =
    DUPLICATE_CHECK_RULES;
  const shorter = Math.min(one.minutes, other.minutes);
  const longer = Math.max(one.minutes, other.minutes);
  if (one.startMs !== null && other.startMs !== null) {
    const start = Math.max(one.startMs, other.startMs);
    const end = Math.min(
      one.startMs + one.minutes * MINUTE_MS,
      other.startMs + other.minutes * MINUTE_MS,
    );
    const overlap = Math.max(0, end - start) / MINUTE_MS;
    const isMatch = overlap >= minOverlapOfShorter * shorter;
    return { score: isMatch ? 1 + overlap / longer : 0, matchedBy: 'overlap' };
  }
  const difference = longer - shorter;
  const tolerance = Math.max(durationToleranceMinutes, durationTolerancePercent * longer);
  const isMatch = difference <= tolerance;
  return { score: isMatch ? 1 - difference / longer : 0, matchedBy: 'duration' };
}

function startOf({ date, startTime }: LogToCompare): number | null {
  if (!CLOCK_TIME.test(startTime)) return null;
  const start = Date.parse(`${date}T${startTime.padStart(5, '0')}:00`);
  return Number.isNaN(start) ? null : start;
}
