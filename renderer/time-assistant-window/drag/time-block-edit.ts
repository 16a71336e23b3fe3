import { isIdSet, type ServiceId } from '@common/service/ids';
import type { CalendarEntry } from '../calendar/records';
import { eventEdge, eventUrl } from '../shared/event-edits';
import type { DeleteAction } from './records';

/** Whether a time block has become logged time. */
export const isBlockLogged = ({ timelog, timeBlock }: CalendarEntry): boolean =>
  Boolean(timelog ?? timeBlock?.timelog);

/** Null also while the service hasn't told it. */
export function blockTimelogId({ timelog, timeBlock }: CalendarEntry): ServiceId | null {
  const id = timeBlock?.timelog?.id ?? timelog?.id;
  return isIdSet(id) ? id : null;
}

export const blockUrl = ({ calendarId, id }: CalendarEntry): string =>
  eventUrl(calendarId ?? '', id);

/** The request that gives a block other times. The service clears what a change of a block leaves out. */
export function timeBlockMove(block: CalendarEntry, startTs: number, endTs: number): object {
  const { timeBlock, description, type } = block;
  const timelogId = blockTimelogId(block);
  return {
    event: {
      start: eventEdge(startTs),
      end: eventEdge(endTs),
      timeblock: {
        projectId: Number(timeBlock?.projectId),
        ...(isIdSet(timeBlock?.taskId) && { taskId: Number(timeBlock.taskId) }),
        ...(timelogId && { timelogId: Number(timelogId) }),
      },
      allDay: false,
      ...(description && { description }),
      // Somebody has made it their own.
      ...(type === 'ai' && { type: 'default' }),
    },
  };
}

/** The delete control of a block. */
export function deleteActionOf(block: CalendarEntry, isBusy: boolean): DeleteAction {
  const { isTimeBlock, calendarId, id, isDayApproved, disabled } = block;
  const logged = isBlockLogged(block);
  const hidden = { shown: false, enabled: false, logged, label: '' };
  if (!isTimeBlock || !isIdSet(calendarId) || !id) return hidden;
  if (logged && isDayApproved) {
    return { ...hidden, shown: true, label: 'Cannot modify time on an approved day' };
  }
  if (disabled || (logged && !blockTimelogId(block))) return hidden;
  const label = logged ? 'Delete time log' : 'Delete time block';
  return { shown: true, enabled: !isBusy, logged, label };
}
