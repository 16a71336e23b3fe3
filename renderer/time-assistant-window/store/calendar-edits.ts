import { isIdSet } from '@common/service/ids';
import type { CalendarEdits, CalendarEntry, EditedCalendarEntry } from '../calendar/records';

/** What the page shows of the edits that are stored for a calendar entry. */
export const CALENDAR_EDIT_FIELDS = [
  'projectId',
  'projectName',
  'taskId',
  'taskName',
  'billable',
  'editedDuration',
  'description',
  'status',
  'timeLogId',
] as const satisfies readonly (keyof CalendarEdits)[];

/** The edits that are there; a field that was cleared is null. */
export function calendarEditsIn(state: CalendarEdits | null | undefined): CalendarEdits | null {
  if (!state) return null;
  const present = CALENDAR_EDIT_FIELDS.filter((name) => state[name] !== undefined);
  return Object.fromEntries(present.map((name) => [name, state[name]]));
}

function editsFromTimelog({ timelog }: CalendarEntry): CalendarEdits | null {
  if (!timelog) return null;
  const { id, project, task, isBillable } = timelog;
  return {
    ...(isIdSet(project?.id) && { projectId: project.id, projectName: project.name ?? null }),
    ...(isIdSet(task?.id) && { taskId: task.id, taskName: task.name ?? task.content ?? null }),
    ...(isBillable !== undefined && { billable: isBillable }),
    ...(isIdSet(id) && { timeLogId: id }),
  };
}

/** The entry as the person left it: what its time log says, then what they changed. */
export function withCalendarEdits(
  entry: CalendarEntry,
  state: CalendarEdits | null | undefined,
): EditedCalendarEntry {
  const logged = editsFromTimelog(entry);
  if (!logged && !state) return entry;
  const writtenText = state?.description?.trim();
  return { ...entry, ...logged, ...calendarEditsIn(state), ...(writtenText && { writtenText }) };
}
