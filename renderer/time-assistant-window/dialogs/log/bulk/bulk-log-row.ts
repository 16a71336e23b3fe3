import { isIdSet, type ServiceId } from '@common/service/ids';
import { isLogged } from '@common/time-assistant/logged';
import { timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { LogTarget } from '@common/time-assistant/records/suggestions';
import { formatServiceClock } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { findBestTimelogMatch } from '@common/time-logging/match-timelogs';
import type { ExistingTimelog, LogPayload, TargetProblem } from '@common/time-logging/records';
import { isBlocking } from '@common/time-logging/target-problems';
import {
  calendarEntryTiming,
  calendarItemMinutes,
  type MinutesRule,
} from '../../../calendar/entry-timing';
import { cutAtWord } from '../../../shared/texts';
import type { ReadyItem } from '../records';

/** One of the items that are logged together. */
export interface BulkLogRow {
  item: ReadyItem;
  minutes: number;
  /** Null for an item without a start, which nobody can log. */
  payload: LogPayload | null;
  /** In milliseconds; for the list. */
  startTs: number | null;
  isTicked: boolean;
  /** The log on the service that this one seems to repeat. */
  existing: ExistingTimelog | null;
  /** Where else the same time is: in an earlier log that nobody has confirmed, or in another row. */
  repeatText: string;
  problem: TargetProblem | null;
  /** "uncertain" may have been logged; "skipped" was logged by somebody else. */
  state: 'pending' | 'logging' | 'logged' | 'failed' | 'uncertain' | 'skipped';
  /** Why it failed. */
  errorText: string;
  /** Logged, but the day doesn't say so yet. */
  isUnmarked: boolean;
}

interface RowDefaults {
  minutesRule: MinutesRule;
  isBillable: boolean;
}

export function bulkLogRowOf(
  item: ReadyItem,
  { minutesRule, isBillable }: RowDefaults,
): BulkLogRow {
  const timing = timingOf(item);
  const minutes = calendarItemMinutes(item, minutesRule);
  const { taskId, projectId, description, billable } = item;
  return {
    item,
    minutes,
    startTs: timing?.startTs ?? null,
    payload: timing && {
      taskId: isIdSet(taskId) ? taskId : null,
      projectId: isIdSet(taskId) ? null : (projectId ?? null),
      description: (item._isCalendarEvent && (item.writtenText || item.title)) || description || '',
      minutes,
      date: timing.date,
      isBillable: billable ?? isBillable,
      startTime: timing.startTime,
    },
    isTicked: true,
    existing: null,
    repeatText: '',
    problem: null,
    state: 'pending',
    errorText: '',
    isUnmarked: false,
  };
}

function timingOf(
  item: ReadyItem,
): (Pick<LogPayload, 'date' | 'startTime'> & { startTs: number }) | null {
  if (item._isCalendarEvent) return calendarEntryTiming(item);
  const { startTime: startTs } = item;
  if (!startTs) return null;
  const startTime = formatServiceClock(timestampToMinuteOfDay(startTs));
  return { date: tsToLocalDateStr(startTs), startTime, startTs };
}

const LONGEST_TITLE = 50;

export function titleOf(item: ReadyItem): string {
  const ownTitle = item._isCalendarEvent ? item.title : '';
  return cutAtWord(ownTitle || item.description || '', LONGEST_TITLE, '…') || 'Untitled';
}

/**
 * Rows whose time another one holds too, on the same task or project, each with that one: a meeting and the
 * call that was recorded of it, say. The longest hold the others.
 */
export function findRepeats(rows: readonly BulkLogRow[]): [BulkLogRow, BulkLogRow][] {
  const kept: BulkLogRow[] = [];
  const repeats: [BulkLogRow, BulkLogRow][] = [];
  for (const row of rows.toSorted((one, other) => other.minutes - one.minutes)) {
    const match = row.payload && findBestTimelogMatch(row.payload, kept.flatMap(asTimelog), null);
    const holder = match && kept[Number(match.id)];
    if (holder) repeats.push([row, holder]);
    else kept.push(row);
  }
  return repeats;
}

function asTimelog({ payload, startTs, minutes }: BulkLogRow, id: number): ExistingTimelog[] {
  if (!payload) return [];
  const { taskId, projectId, date, description } = payload;
  const target = {
    taskId: isIdSet(taskId) ? String(taskId) : null,
    projectId: isIdSet(projectId) ? String(projectId) : null,
  };
  return [{ id, userId: null, ...target, date, startMs: startTs, minutes, description }];
}

export const isBlocked = ({ problem }: BulkLogRow): boolean => isBlocking(problem);

/** Logged by other means, before its turn came. */
export const isLoggedByNow = (item: ReadyItem, current: ReadyItem | undefined): boolean =>
  isLogged(current ?? item) || Boolean(item._isCalendarEvent && item.timelog);

export const spanOf = ({ startTime, endTime }: ReadyItem): TimeRange => ({ startTime, endTime });

/** What a rule filled in isn't stored yet. */
export function ruleTargetOf(item: ReadyItem): Partial<LogTarget> {
  if (!item._fromRule) return {};
  const { projectId = null, projectName = null, taskId = null, taskName = null } = item;
  return { projectId, projectName, taskId, taskName };
}

export interface ProjectTotal {
  key: string;
  name: string;
  minutes: number;
  count: number;
}

/** The most time first. */
export function projectTotals(rows: readonly BulkLogRow[]): ProjectTotal[] {
  const totals = new Map<string, ProjectTotal>();
  for (const { item, minutes } of rows) {
    const key = keyOf(item.projectId);
    const name = item.projectName || 'Unknown';
    const total = totals.get(key) ?? { key, name, minutes: 0, count: 0 };
    totals.set(key, { ...total, minutes: total.minutes + minutes, count: total.count + 1 });
  }
  return [...totals.values()].sort((one, other) => other.minutes - one.minutes);
}

const keyOf = (id: ServiceId | null | undefined): string => (isIdSet(id) ? String(id) : 'unknown');

/** "3 logged, 1 may have been saved". */
export function outcomeText(rows: readonly BulkLogRow[]): string {
  const having = (wanted: BulkLogRow['state']) =>
    rows.filter(({ state }) => state === wanted).length;
  const [failed, uncertain, skipped] = [having('failed'), having('uncertain'), having('skipped')];
  return [
    `${having('logged')} logged`,
    failed && `${failed} failed`,
    uncertain && `${uncertain} may have been saved`,
    skipped && `${skipped} skipped`,
  ]
    .filter(Boolean)
    .join(', ');
}
