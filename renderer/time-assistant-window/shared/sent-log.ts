import { isSameId, targetKey, type ServiceId } from '@common/service/ids';
import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { LoggedDetails } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { readExistingTimelogs } from '@common/time-logging/existing-timelogs';
import { findBestTimelogMatch } from '@common/time-logging/match-timelogs';
import type { ExistingTimelog, LogToCompare } from '@common/time-logging/records';
import { getMidnightTs } from '@common/time/local-day';
import type { UnconfirmedLog } from '@common/timers/records';
import { isRecord } from '@common/values/is-record';
import type { DayContext } from '../store/day-edits';
import type { DayTimelogItem } from '../window/day-timelogs';

/** A request that the service hasn't carried out by then, it never will. */
const LATEST_MS = 600_000;
/** How long another log that was made at the same moment keeps one unconfirmed. */
const DOUBT_MS = 86_400_000;

/** Time that was sent to the service, until the service lists it and its suggestion says so. */
export interface SentLog extends UnconfirmedLog {
  /** Whose day it is from, and which. */
  day: DayContext;
  /** The suggestion or calendar entry; null for a drawn range. */
  itemId: string | null;
  /** It is marked as logged once the service has the time; calendar entries say so by themselves. */
  isSuggestion?: boolean;
  /** Of the item when the person began: what was recorded since isn't in the log. */
  span: TimeRange;
  payload: LogToCompare;
  /** Once the service has answered, or lists it: also for a dialog that knows it from before. */
  timeLogId?: ServiceId | null;
}

/** What a file holds can be broken. */
export const isSentLog = (value: unknown): value is SentLog =>
  isRecord(value) &&
  typeof value.sentAt === 'number' &&
  typeof value.minutes === 'number' &&
  [value.day, value.span, value.payload].every(isRecord);

/** A suggestion whose time the service has, although nothing here says so. */
export interface SentLogLink {
  suggestion: SuggestedLog;
  details: LoggedDetails;
}

/** Whether the service may still carry it out, or the day may not show it yet. */
export const isRecent = ({ sentAt }: SentLog): boolean => Date.now() - sentAt < LATEST_MS;

export const isConfirmed = ({ timeLogId }: SentLog): boolean => timeLogId !== undefined;

/** Whether a log would be about time that was sent before. */
export function isAboutSameTime(
  sent: Pick<SentLog, 'day' | 'itemId' | 'span'>,
  other: Pick<SentLog, 'day' | 'itemId' | 'span'>,
): boolean {
  if (sent.day.accountUuid !== other.day.accountUuid) return false;
  if (sent.itemId && sent.itemId === other.itemId) return true;
  return isMostlySame(sent.span, other.span);
}

/** Suggestions get another id and another end while recording goes on. */
function isMostlySame(one: TimeRange, other: TimeRange): boolean {
  const longer = Math.max(one.endTime - one.startTime, other.endTime - other.startTime);
  return overlapMs(one, other) > longer / 2;
}

export function spanOfLog({ date, startTime, minutes }: LogToCompare): TimeRange {
  const start = Date.parse(`${date}T${startTime}`) || getMidnightTs(date);
  return { startTime: start, endTime: start + minutes * 60_000 };
}

interface ListedDay {
  day: DayContext;
  /** All that the service has of the day, and of those beside it. */
  entries: readonly DayTimelogItem[];
  suggestions: readonly SuggestedLog[];
}

/**
 * Compares what was sent with what the service lists: which suggestions have become time logs without
 * being marked, and which logs nobody need remember any more.
 */
export function settleSentLogs(
  sentLogs: readonly SentLog[],
  { day, entries, suggestions }: ListedDay,
  now: number,
): { links: SentLogLink[]; settled: SentLog[] } {
  const timelogs = entries.flatMap(readListed);
  const taken = new Set(suggestions.map(({ timeLogId }) => String(timeLogId)));
  const links: SentLogLink[] = [];
  const settled = sentLogs.filter((sent) => {
    const isListed = sent.payload.date === day.date && sent.day.accountUuid === day.accountUuid;
    if (!isListed) return false;
    // A shorter one within its time is of something else, such as a call.
    const alike = timelogs.filter(
      ({ id, minutes }) => minutes === sent.minutes && !taken.has(String(id)),
    );
    const timelog = isConfirmed(sent)
      ? timelogs.find(({ id }) => isSameId(id, sent.timeLogId))
      : findBestTimelogMatch(sent.payload, alike, null);
    if (!timelog) {
      const isInDoubt = alike.some((one) => mayStandElsewhere(sent, one));
      return now - sent.sentAt > (isInDoubt ? DOUBT_MS : LATEST_MS);
    }
    sent.timeLogId = timelog.id;
    const suggestion = suggestions.find(
      (one) => !isLogged(one) && isAboutSameTime(sent, { day, itemId: one.id, span: one }),
    );
    if (sent.isSuggestion && suggestion && !taken.has(String(timelog.id))) {
      taken.add(String(timelog.id));
      links.push({ suggestion, details: { ...sent.span, timeLogId: timelog.id } });
    }
    return true;
  });
  return { links, settled };
}

interface ListedTimelog extends ExistingTimelog {
  createdAt: number;
}

const readListed = (entry: DayTimelogItem): ListedTimelog[] =>
  readExistingTimelogs({ timelogs: [entry] }).map((timelog) => ({
    ...timelog,
    // The service was asked for the person's own.
    userId: null,
    // Without a start it stands at the day's beginning.
    startMs: timelog.startMs ?? getMidnightTs(timelog.date),
    createdAt: Date.parse(entry.createdAt ?? ''),
  }));

/**
 * Whether a log may be the one that was sent, though it stands at another time. The service reads a start
 * by the clocks of the person's profile, which needn't be in this computer's time zone.
 */
const mayStandElsewhere = ({ payload, sentAt }: SentLog, timelog: ListedTimelog): boolean =>
  targetKey(timelog) === targetKey(payload) && Math.abs(timelog.createdAt - sentAt) < LATEST_MS;
