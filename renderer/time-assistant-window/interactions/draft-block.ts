import type { CalendarEntry } from '../calendar/records';
import type { TimeBlockDraft } from '../dialogs/time/records';

const HOUR_MS = 3_600_000;

/** What a create dialog is about to make, as the canvas draws it. It ends with its day. */
export function draftBlock(draft: TimeBlockDraft): CalendarEntry {
  const { startTs, projectId, projectName, taskId, taskName } = draft;
  const end = draft.endTs > startTs ? draft.endTs : startTs + HOUR_MS;
  const endTime = Math.min(end, new Date(startTs).setHours(24, 0, 0, 0));
  return {
    id: 'time-block-draft',
    isDraft: true,
    isTimeBlock: true,
    title: taskName || projectName,
    description: '',
    startTime: startTs,
    endTime,
    duration: endTime - startTs,
    allDay: false,
    inAllDayStrip: false,
    status: '',
    type: 'default',
    calendarType: 'blocked_time',
    calendarId: null,
    timeBlock: {
      projectId: Number(projectId),
      projectName,
      companyName: '',
      taskId: taskId === null ? null : Number(taskId),
      taskName,
      taskCompleted: false,
      isBillable: false,
      logBlock: null,
      logBlockReason: '',
      timelog: null,
      invoiced: false,
    },
    guests: [],
    organizer: null,
    timelog: null,
    rawEvent: {},
    disabled: false,
  };
}
