import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import type { UnavailableEntry } from '@common/timers/records';
import { unavailableTimesOn } from '@common/timers/time-off';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { ApiError } from '@shared/api/api-error';
import { BLOCKED_TIME_CALENDAR } from './blocked-time-calendars';
import { calendarDayWindow } from './event-time';
import type { CalendarType } from './records';
import type { EventsAnswer } from './service-events';

export interface ServiceCalendar {
  id?: ServiceId | null;
  type?: string | null;
  name?: string | null;
}

interface ReadOptions {
  /** The account to ask for; the page's current one when absent. */
  account?: AccountRecord | null;
}

const clientFor = (account: ReadOptions['account']) =>
  account ? apiClient.forAccount(account) : apiClient;

/** A refusal is an answer: the account has no calendars of this type. */
export async function listCalendars(
  calendarType: CalendarType,
  { account }: ReadOptions = {},
): Promise<{ calendars: ServiceCalendar[]; refused: boolean }> {
  const query = { calendarType, skipCounts: true, pageSize: 50 };
  try {
    const { response } = await clientFor(account).get<{ calendars?: ServiceCalendar[] }>(
      '/projects/api/v3/calendars.json',
      query,
      null,
      false,
    );
    return { calendars: response?.calendars ?? [], refused: false };
  } catch (error) {
    if (isRefusal(error)) return { calendars: [], refused: true };
    throw error;
  }
}

/** Signed out, too slow and too many requests say nothing about the calendars. */
const PASSING = [401, 408, 429];

function isRefusal(error: unknown): boolean {
  const status = error instanceof ApiError ? (error.status ?? 0) : 0;
  return status >= 400 && status <= 499 && !PASSING.includes(status);
}

const TIME_BLOCK_RECORDS = [
  'users',
  'timeblocks.tasks',
  'timeblocks.projects',
  'timeblocks.tasks.tasklists',
  'timeblocks.projects.companies',
  'timeblocks.timelogs',
  'timeblocks.timelogs.tags',
  'timeblocks.projects.permissions',
].join(',');

const EVENT_RECORDS =
  'users,timelogs,timelogs.tags,timelogs.projects,timelogs.projects.permissions';

/** The events of a day and its neighbours. */
export async function fetchCalendarEvents(
  calendarId: ServiceId,
  date: string,
  calendarType: CalendarType,
  { account, showErrors = true }: ReadOptions & { showErrors?: boolean } = {},
): Promise<EventsAnswer> {
  const { firstDay, lastDay } = calendarDayWindow(date);
  const query = {
    startedAfterDate: firstDay,
    endedBeforeDate: lastDay,
    ...(calendarType === BLOCKED_TIME_CALENDAR
      ? { include: TIME_BLOCK_RECORDS, includeTentativeProjects: true }
      : { include: EVENT_RECORDS, includeTimelogs: true }),
    includeMasterInstances: false,
    includeInstances: true,
    includeOngoingEvents: true,
    includeModifiedInstances: true,
    includeDeletedInstances: true,
    showDeletedInstances: true,
  };
  const { response } = await clientFor(account).get<Partial<EventsAnswer>>(
    `/projects/api/v3/calendars/${pathSegment(calendarId)}/events.json`,
    query,
    null,
    showErrors,
  );
  return { events: response?.events ?? [], included: response?.included ?? {} };
}

/** The days whose timesheet somebody has approved, of a day and its neighbours. Never fails. */
export async function loadApprovedDates(
  date: string,
  options: ReadOptions = {},
): Promise<ReadonlySet<string>> {
  const { firstDay: startDate, lastDay: endDate } = calendarDayWindow(date);
  const days = await readOwn(
    "Could not load the day's time approval:",
    '/projects/api/v3/time/approvals/daily.json',
    { startDate, endDate },
    options,
  );
  const { approvalsByDate } = (days ?? {}) as {
    approvalsByDate?: Record<string, { status?: string } | null> | null;
  };
  const approved = Object.entries(approvalsByDate ?? {}).filter(
    ([, day]) => day?.status === 'approved',
  );
  return new Set(approved.map(([day]) => day));
}

/** The person's time off and the public holidays of a day. Never fails. */
export async function loadUnavailableTimes(
  date: string,
  options: ReadOptions = {},
): Promise<UnavailableEntry[]> {
  const query = {
    startDate: date,
    endDate: date,
    useCaching: false,
    include: 'unavailableTimes,calendarEventTypes',
    pageSize: 200,
  };
  const answer = await readOwn(
    "Could not load the day's unavailable time:",
    '/projects/api/v3/timesheets/unavailabletimes.json',
    query,
    options,
  );
  return unavailableTimesOn(answer, date);
}

/** What the day can do without: null when it isn't to be had. */
async function readOwn(
  failure: string,
  path: string,
  query: Record<string, string | number | boolean>,
  { account }: ReadOptions,
): Promise<unknown> {
  const userId = (account ?? useAccountStore().currentAccount)?.account.user.id;
  if (!isIdSet(userId)) return null;
  try {
    return (await clientFor(account).get(path, { userId, ...query })).response;
  } catch (error) {
    console.warn(failure, messageOf(error));
    return null;
  }
}
