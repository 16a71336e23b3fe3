import { isIdSet, type ServiceId } from '@common/service/ids';
import type { AccountClient } from '@shared/api/api-client';
import { ApiError } from '@shared/api/api-error';
import type { PageLogger } from '@shared/page/useLogger';
import { BLOCKED_TIME_CALENDAR, blockedTimeCalendars } from '../../calendar/blocked-time-calendars';
import { CALENDARS_URL, eventEdge } from '../../shared/event-edits';
import type { CreatedTimeBlock } from './records';

interface CalendarRecord {
  id?: ServiceId | null;
  type?: string | null;
}

/** The person's calendar of time blocks, made when they have none yet. */
export async function ensureTimeBlocksCalendar(
  client: AccountClient,
  logger: PageLogger,
): Promise<ServiceId> {
  const query = { calendarType: BLOCKED_TIME_CALENDAR, skipCounts: 'true', pageSize: '50' };
  const { response } = await client.get<{ calendars?: CalendarRecord[] }>(CALENDARS_URL, query);
  const [known] = blockedTimeCalendars(response?.calendars ?? []);
  if (known) return known.id;

  void logger.info('TimeAssistant', 'Creating the time blocks calendar');
  const calendar = { name: BLOCKED_TIME_CALENDAR, type: BLOCKED_TIME_CALENDAR };
  const made = await client.post<{ calendar?: CalendarRecord }>(CALENDARS_URL, { calendar });
  const id = made.response?.calendar?.id;
  if (!isIdSet(id)) throw new Error('The time blocks calendar was not created');
  return id;
}

export const timeBlockEventRequest = (block: CreatedTimeBlock): object => ({
  event: {
    start: eventEdge(block.startTs),
    end: eventEdge(block.endTs),
    timeblock: {
      projectId: Number(block.projectId),
      ...(isIdSet(block.taskId) && { taskId: Number(block.taskId) }),
    },
    description: block.description,
    calOwnerCanEdit: true,
  },
});

export const timeBlockCreateErrorText = (error: unknown): string =>
  error instanceof ApiError && error.status === 403
    ? 'You do not have permission to create event'
    : 'There was a problem creating the event';
