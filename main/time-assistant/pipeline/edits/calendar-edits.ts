import { isIdSet } from '@common/service/ids';
import type {
  CalendarEventChanges,
  CalendarEventState,
} from '@common/time-assistant/records/edits';

import type { AccountId, PipelineData } from '../pipeline-data';

/** Lays changes over what was decided about a calendar entry. That it was logged isn't kept here. */
export async function updateCalendarEvent(
  data: PipelineData,
  id: string,
  accountUuid: AccountId,
  updates: CalendarEventChanges,
): Promise<CalendarEventState> {
  const [stored] = await data.getCalendarEventStates({ id, accountUuid });
  const merged: CalendarEventChanges = { ...stored, ...updates };
  const state: CalendarEventState = {
    id,
    accountUuid,
    projectId: merged.projectId ?? null,
    projectName: merged.projectName ?? null,
    taskId: merged.taskId ?? null,
    taskName: merged.taskName ?? null,
    description: merged.description ?? null,
    editedDuration: merged.editedDuration || null,
    startTime: merged.startTime || null,
    originalStartTime: merged.originalStartTime || null,
    billable: merged.billable ?? null,
    status: isIdSet(merged.projectId) ? 'accepted' : 'pending',
    editedAt: Date.now(),
  };
  await data.upsertCalendarEventState(state);
  return state;
}

export const discardCalendarEvent = (
  data: PipelineData,
  id: string,
  accountUuid: AccountId,
): Promise<void> => data.upsertCalendarEventState({ id, accountUuid, status: 'discarded' });

/** Without its project, nobody would see on which task it is logged. */
export const restoreCalendarEvent = (
  data: PipelineData,
  id: string,
  accountUuid: AccountId,
): Promise<void> =>
  data.upsertCalendarEventState({
    id,
    accountUuid,
    status: 'pending',
    projectId: null,
    projectName: null,
    taskId: null,
    taskName: null,
  });
