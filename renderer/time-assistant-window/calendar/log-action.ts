import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import {
  durationMsToMinutes,
  formatDurationMs,
  formatMinutesDuration,
} from '@common/time/minutes-text';
import { isBlockLogged } from './block-timelog';
import { editedTiming, type MinutesRule } from './entry-timing';
import type {
  CalendarEdits,
  CalendarEntry,
  CalendarLogAction,
  CalendarLogTarget,
  NamedRecord,
} from './records';

type RuleGuess = ProjectGuess | null;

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
  const { timeBlock, calendarId, startTime, endTime } = entry;
  if (isBlockLogged(entry)) return { kind: 'logged' };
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
    roundMinutes?.({ duration: durationMs }) ?? Math.max(1, durationMsToMinutes(durationMs));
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
