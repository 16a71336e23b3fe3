import { isIdSet } from '@common/service/ids';
import { withEditedStart } from '../calendar/entry-timing';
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

/** The edits that are there; a field that was cleared is null, and a description that nobody wrote. */
export function calendarEditsIn(state: CalendarEdits | null | undefined): CalendarEdits | null {
  if (!state) return null;
  const isThere = (name: keyof CalendarEdits): boolean =>
    name === 'description' ? typeof state.description === 'string' : state[name] !== undefined;
  const present = CALENDAR_EDIT_FIELDS.filter(isThere);
  return Object.fromEntries(present.map((name) => [name, state[name]]));
}

function valuesOfTimelog({ timelog }: CalendarEntry): CalendarEdits | null {
  if (!timelog) return null;
  const { id, project, task, isBillable } = timelog;
  const hasTarget = isIdSet(project?.id) || isIdSet(task?.id);
  return {
    ...(isIdSet(project?.id) && { projectId: project.id, projectName: project.name ?? null }),
    ...(hasTarget && {
      taskId: task?.id ?? null,
      taskName: task?.name ?? task?.content ?? null,
    }),
    ...(isBillable !== undefined && { billable: isBillable }),
    ...(isIdSet(id) && { timeLogId: id }),
  };
}

/**
 * The entry as the person left it. Where its time went, its time log says: what is stored of the entry was
 * chosen before, or by nobody.
 */
export function withCalendarEdits(
  entry: CalendarEntry,
  state: CalendarEdits | null | undefined,
): EditedCalendarEntry {
  const logged = valuesOfTimelog(entry);
  if (!logged && !state) return entry;
  const writtenText = state?.description?.trim();
  const { startTime, endTime } = withEditedStart(entry, state);
  return {
    ...entry,
    ...calendarEditsIn(state),
    ...logged,
    ...(writtenText && { writtenText }),
    startTime,
    endTime,
    originalStartTime: entry.startTime,
  };
}
