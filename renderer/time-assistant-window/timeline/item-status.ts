import { isIdSet } from '@common/service/ids';
import { isLogged } from '@common/time-assistant/logged';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { CalendarEdits, CalendarEntry, ItemStatus } from '../calendar/records';

/** How far a suggestion has come, by what is stored of it. */
export function suggestionStatus(
  suggestion: Pick<SuggestedLog, 'status' | 'timeLogId' | 'projectId'>,
): ItemStatus {
  const { status, projectId } = suggestion;
  if (status === 'discarded') return 'discarded';
  if (isLogged(suggestion)) return 'logged';
  const isReady = isIdSet(projectId) || status === 'accepted' || status === 'edited';
  return isReady ? 'accepted' : 'pending';
}

export function calendarEventStatus(
  event: Pick<CalendarEntry, 'timelog'>,
  edits: CalendarEdits | null | undefined,
): ItemStatus {
  if (edits?.status === 'discarded') return 'discarded';
  if ((edits && isLogged(edits)) || event.timelog) return 'logged';
  return isIdSet(edits?.projectId) || isIdSet(edits?.taskId) ? 'accepted' : 'pending';
}
