import { chooseGuess } from '@common/time-assistant/guesses/choose-guess';
import type { ProjectGuess } from '@common/time-assistant/records';
import { timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import { formatServiceClock } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { formatDurationMs, formatMinutesDuration } from '@common/time/minutes-text';
import type { SuggestedLogItem } from '../shared/records';
import { allDayEventDates } from './all-day';
import type {
  CalendarEdits,
  CalendarEntry,
  CalendarLogAction,
  CalendarLogTarget,
  NamedRecord,
} from './records';

/** What an entry would be logged with. */
export interface CalendarEntryTiming {
  durationMs: number;
  /** "YYYY-MM-DD". */
  date: string;
  /** "HH:MM", on a 24-hour clock. */
  startTime: string;
  startTs: number;
  allDay: boolean;
}

/** `suggestionMinutes`, which rounds as the settings say. */
export type MinutesRule = (item: { duration?: number; editedDuration?: number | null }) => number;

type RuleGuess = ProjectGuess | null;

type TimedEntry = Pick<
  CalendarEntry,
  'startTime' | 'endTime' | 'duration' | 'allDay' | 'inAllDayStrip' | 'rawEvent'
> & { editedDuration?: number | null };

/** A whole day of whatever length is logged as a working day. */
const ALL_DAY_MS = 8 * 3_600_000;
const ALL_DAY_START = '09:00';

export function calendarEntryTiming(entry: TimedEntry | null): CalendarEntryTiming | null {
  if (!entry || !Number.isFinite(entry.startTime)) return null;
  const { startTime: startTs, endTime, duration, editedDuration, inAllDayStrip } = entry;
  const startDate = tsToLocalDateStr(startTs);
  if (inAllDayStrip) {
    const date = allDayEventDates(entry)?.firstDate ?? startDate;
    return {
      durationMs: ALL_DAY_MS,
      date,
      startTime: ALL_DAY_START,
      startTs: Date.parse(`${date}T${ALL_DAY_START}`),
      allDay: true,
    };
  }
  return {
    durationMs: editedDuration || duration || Math.max(0, endTime - startTs),
    date: startDate,
    startTime: formatServiceClock(timestampToMinuteOfDay(startTs)),
    startTs,
    allDay: false,
  };
}

const editedTiming = (
  entry: CalendarEntry,
  edits: CalendarEdits | null,
): CalendarEntryTiming | null =>
  calendarEntryTiming({
    ...entry,
    ...(edits?.editedDuration && { editedDuration: edits.editedDuration }),
  });

interface ActionOptions {
  roundMinutes?: MinutesRule | null;
  ruleGuess?: RuleGuess;
}

/** What the log control of an entry does. Time blocks have no edits. */
export function calendarLogAction(
  entry: CalendarEntry | null,
  edits: CalendarEdits | null,
  { roundMinutes = null, ruleGuess = null }: ActionOptions = {},
): CalendarLogAction {
  if (!entry) return unavailable();
  return entry.isTimeBlock
    ? timeBlockAction(entry, ruleGuess)
    : eventAction(entry, edits, { roundMinutes, ruleGuess });
}

const unavailable = (reason = ''): CalendarLogAction => ({ kind: 'unavailable', reason });

function timeBlockAction(entry: CalendarEntry, ruleGuess: RuleGuess): CalendarLogAction {
  const { timeBlock, timelog, calendarId, startTime, endTime } = entry;
  if (timelog || timeBlock?.timelog) return { kind: 'logged' };
  if (!timeBlock || !isIdSet(calendarId) || entry.disabled) return unavailable();
  if (entry.isDayApproved) {
    const reason = 'Cannot log time on an approved day';
    return { kind: 'unavailable', reason, approvedDay: true };
  }
  if (timeBlock.logBlock) return unavailable(timeBlock.logBlockReason);

  const { projectId, projectName, taskId, taskName, isBillable } = timeBlock;
  const own = { projectId, projectName, taskId, taskName, billable: isBillable };
  const fillTask = taskOfRule(entry, ruleGuess);
  const target = fillTask ? { ...own, ...fillTask, ...byRule(ruleGuess), billable: null } : own;
  const durationMs = Math.max(0, endTime - startTime);
  return {
    kind: 'direct',
    label: `Log ${formatDurationMs(durationMs)} to ${logTargetLabel(target)}`,
    target,
    durationMs,
    ...(fillTask && { fillTask }),
  };
}

/** The task that a rule names for a block of its project which has none. */
function taskOfRule(
  { timeBlock, allDay, inAllDayStrip, rawEvent, startTime, endTime }: CalendarEntry,
  guess: RuleGuess,
): { taskId: number; taskName: string } | null {
  if (!isIdSet(guess?.taskId) || !timeBlock || timeBlock.taskId) return null;
  if (!isSameId(guess.projectId, timeBlock.projectId)) return null;
  // The service would change the whole series.
  const isAlone = !isIdSet(rawEvent.recurringEventId);
  if (allDay || inAllDayStrip || !isAlone || endTime <= startTime) return null;
  return { taskId: Number(guess.taskId), taskName: guess.taskName ?? '' };
}

function eventAction(
  entry: CalendarEntry,
  edits: CalendarEdits | null,
  { roundMinutes, ruleGuess }: Required<ActionOptions>,
): CalendarLogAction {
  if (entry.timelog || edits?.status === 'logged' || isIdSet(edits?.timeLogId)) {
    return { kind: 'logged' };
  }
  const timing = editedTiming(entry, edits);
  if (!timing) return unavailable();
  const { durationMs } = timing;
  const isHidden = edits?.status === 'discarded';
  const target = calendarLogTarget(entry, edits, isHidden ? null : ruleGuess);
  if (!target || !isIdSet(entry.calendarId))
    return { kind: 'dialog', label: 'Log time…', durationMs };
  const minutes =
    roundMinutes?.({ duration: durationMs }) ?? Math.max(1, Math.round(durationMs / 60_000));
  return {
    kind: 'direct',
    label: `Log ${formatMinutesDuration(minutes)} to ${logTargetLabel(target)}`,
    target,
    durationMs,
    minutes,
    description: calendarEntryDescription(entry, edits),
  };
}

/** Whether the control can be pressed. */
export const isLoggableAction = (
  action: CalendarLogAction | null | undefined,
): action is Extract<CalendarLogAction, { label: string }> =>
  action?.kind === 'direct' || action?.kind === 'dialog';

/** Where the time of an event goes: as the person said, else a rule, else the event itself. */
export function calendarLogTarget(
  { rawEvent }: Pick<CalendarEntry, 'rawEvent'>,
  edits: CalendarEdits | null,
  ruleGuess: RuleGuess,
): CalendarLogTarget | null {
  const billable = edits?.billable ?? null;
  if (isIdSet(edits?.projectId) || isIdSet(edits?.taskId)) {
    return {
      projectId: idNumber(edits.projectId),
      projectName: edits.projectName || '',
      taskId: idNumber(edits.taskId),
      taskName: edits.taskName || '',
      billable,
    };
  }
  if (isIdSet(ruleGuess?.projectId)) {
    const taskId = idNumber(ruleGuess.taskId);
    return {
      projectId: idNumber(ruleGuess.projectId),
      projectName: ruleGuess.projectName || '',
      taskId,
      taskName: (taskId && ruleGuess.taskName) || '',
      billable,
      ...byRule(ruleGuess),
    };
  }
  const { project, task } = rawEvent;
  const projectId = idNumber(isIdSet(rawEvent.projectId) ? rawEvent.projectId : project?.id);
  const taskId = idNumber(isIdSet(rawEvent.taskId) ? rawEvent.taskId : task?.id);
  if (!projectId && !taskId) return null;
  return {
    projectId,
    projectName: project?.name || '',
    taskId,
    taskName: nameOf(task),
    billable: null,
  };
}

const idNumber = (id: ServiceId | null | undefined): number | null =>
  isIdSet(id) ? Number(id) : null;

const nameOf = (record: NamedRecord | null | undefined): string =>
  record?.name || record?.content || '';

const byRule = (guess: RuleGuess): { ruleName?: string } =>
  guess?.ruleName ? { ruleName: guess.ruleName } : {};

export function logTargetLabel(target: CalendarLogTarget | null): string {
  if (!target) return '';
  const { projectName, taskName, taskId } = target;
  if (projectName && taskName) return `${projectName} › ${taskName}`;
  return taskName || projectName || (taskId ? 'its task' : 'its project');
}

export function calendarEntryDescription(
  { title }: Pick<CalendarEntry, 'title'>,
  edits: CalendarEdits | null,
): string {
  return edits?.description?.trim() ? edits.description : `Event: ${title}`;
}

/** The entry as the log dialog takes it; a whole day as a working day. */
export function calendarEntryAsSuggestion(
  entry: CalendarEntry,
  edits: CalendarEdits | null,
  ruleGuess: RuleGuess,
): SuggestedLogItem {
  const { id, title, calendarId } = entry;
  const timing = editedTiming(entry, edits);
  const hasOwnTarget = isIdSet(edits?.projectId) || isIdSet(edits?.taskId);
  const guess = hasOwnTarget || !ruleGuess ? null : chooseGuess([ruleGuess]);
  const { projectId, projectName, taskId, taskName } = guess ?? edits ?? {};
  return {
    type: 'suggested-log',
    id,
    title,
    description: calendarEntryDescription(entry, edits),
    startTime: timing?.startTs ?? entry.startTime,
    endTime: timing ? timing.startTs + timing.durationMs : entry.endTime,
    duration: timing?.durationMs ?? entry.duration,
    editedDuration: null,
    projectId: projectId ?? null,
    projectName: projectName ?? null,
    taskId: taskId ?? null,
    taskName: (isIdSet(taskId) && taskName) || null,
    billable: edits?.billable ?? null,
    calendarId,
    _isCalendarEvent: true,
    ...(guess && {
      guessInfo: {
        confidenceLabel: guess.confidenceLabel,
        reason: guess.reason || `during “${title}”`,
        sources: null,
      },
    }),
  };
}

/** The minutes of a suggestion, or of a calendar entry among suggestions. */
export function calendarItemMinutes(
  item: Parameters<MinutesRule>[0] & {
    _isCalendarEvent?: boolean;
    startTime?: number;
    endTime?: number;
  },
  minutesRule: MinutesRule,
): number {
  if (!item._isCalendarEvent) return minutesRule(item);
  const { editedDuration, duration, startTime = 0, endTime = 0 } = item;
  return minutesRule({ duration: editedDuration || duration || Math.max(0, endTime - startTime) });
}
