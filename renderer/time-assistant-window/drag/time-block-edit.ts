import { isIdSet } from '@common/service/ids';
import { blockTimelogId, isBlockLogged } from '../calendar/block-timelog';
import type { CalendarEntry } from '../calendar/records';
import { eventEdge, eventUrl } from '../shared/event-edits';
import type { DeleteAction } from './records';

export const blockUrl = ({ calendarId, id }: CalendarEntry): string =>
  eventUrl(calendarId ?? '', id);

/** The request that gives a block other times, with what it is for and what it was logged as. */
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

const HIDDEN: DeleteAction = { shown: false, enabled: false, logged: false, label: '' };
const APPROVED: DeleteAction = {
  shown: true,
  enabled: false,
  logged: true,
  label: 'Cannot modify time on an approved day',
};
const DELETE_BLOCK: DeleteAction = {
  shown: true,
  enabled: true,
  logged: false,
  label: 'Delete time block',
};
const DELETE_LOG: DeleteAction = { ...DELETE_BLOCK, logged: true, label: 'Delete time log' };

/** The delete control of a block: the same record each time, so that its card isn't drawn again. */
export function deleteActionOf(block: CalendarEntry, isBusy: boolean): DeleteAction {
  const { isTimeBlock, calendarId, id, isDayApproved, disabled } = block;
  const logged = isBlockLogged(block);
  if (!isTimeBlock || !isIdSet(calendarId) || !id) return HIDDEN;
  if (logged && isDayApproved) return APPROVED;
  if (disabled || (logged && !blockTimelogId(block))) return HIDDEN;
  const action = logged ? DELETE_LOG : DELETE_BLOCK;
  return isBusy ? { ...action, enabled: false } : action;
}
