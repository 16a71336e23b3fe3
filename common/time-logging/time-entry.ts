import { isIdSet, type ServiceId } from '../service/ids';
import type { LoggedTimeFields, LogPayload } from './records';

/** A new time log on a task or project, as the service reads it. */
export interface TimeEntryPayload {
  'time-entry': {
    'person-id': ServiceId;
    /** "YYYYMMDD". */
    date: string;
    description: string;
    hours: number;
    minutes: number;
    isbillable: boolean;
    time?: string;
  };
}

export function timeEntryPayload(
  { date, description, minutes, isBillable, startTime }: LoggedTimeFields,
  personId: ServiceId,
): TimeEntryPayload {
  return {
    'time-entry': {
      'person-id': personId,
      date: date.replaceAll('-', ''),
      description: description || '',
      hours: Math.floor(minutes / 60),
      minutes: minutes % 60,
      isbillable: isBillable,
      ...(startTime && { time: startTime }),
    },
  };
}

/** A new time log against a calendar entry. */
export interface CalendarTimelogBody {
  timelog: {
    date: string;
    time: string;
    isUtc: false;
    description: string;
    minutes: number;
    isBillable: boolean;
    projectId: number | null;
    taskId: number | null;
    tagIds: number[];
  };
  tags: string[];
  timelogOptions: { markTaskComplete: boolean };
}

export function calendarTimelogBody(payload: LogPayload): CalendarTimelogBody {
  const { date, startTime, description, minutes, isBillable, projectId, taskId } = payload;
  return {
    timelog: {
      date,
      time: startTime ? `${startTime}:00` : '00:00:00',
      isUtc: false,
      description: description || '',
      minutes: Number(minutes),
      isBillable: Boolean(isBillable),
      projectId: isIdSet(projectId) ? Number(projectId) : null,
      taskId: isIdSet(taskId) ? Number(taskId) : null,
      tagIds: [],
    },
    tags: [],
    timelogOptions: { markTaskComplete: false },
  };
}
