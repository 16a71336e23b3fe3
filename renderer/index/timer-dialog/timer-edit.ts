import { isIdSet, targetKey } from '@common/service/ids';
import type { SelectedTask } from '@common/tasks/records';
import { timerFieldsOf } from '@common/tasks/timer-fields';
import type { TimerRecord } from '@common/timers/records';
import {
  secondsOf,
  timeTextsOf,
  type TimerForm,
  type TimeTexts,
} from '@shared/timers/timer-form/timer-form';

/** What the dialog shows of a timer that exists. */
export interface TimerEditForm extends TimerForm {
  description: string;
  estimate: Pick<TimeTexts, 'hours' | 'minutes'>;
}

export function editFormOf(timer: TimerRecord): TimerEditForm {
  const { hours, minutes } = timeTextsOf(timer.estimateMins * 60);
  return {
    name: timer.name,
    description: timer.description,
    task: taskOf(timer),
    time: timeTextsOf(timer.time),
    estimate: { hours, minutes },
    startsNow: false,
    isSynced: timer.isSynced,
  };
}

function taskOf(timer: TimerRecord): SelectedTask | null {
  if (!isIdSet(timer.taskId)) return null;
  return {
    id: timer.taskId,
    content: timer.task,
    'project-id': timer.projectId ?? undefined,
    'project-name': timer.project,
    'todo-list-id': timer.tasklistId ?? undefined,
    'todo-list-name': timer.tasklist,
    'company-name': timer.company,
  };
}

const NO_TASK = {
  task: '',
  taskId: null,
  project: '',
  projectId: null,
  tasklist: '',
  tasklistId: null,
} satisfies Partial<TimerRecord>;

/**
 * What the form changes of the timer. Time and description count only when they aren't those that were
 * filled in: meanwhile the timer may have run on, or have been logged and cleared, and somebody may have
 * described it elsewhere.
 */
export function timerChangesOf(
  { name, description, task, time, estimate }: TimerEditForm,
  { taskId, lumivaneTimerId }: Pick<TimerRecord, 'taskId' | 'lumivaneTimerId'>,
  filled: Pick<TimerRecord, 'time' | 'description'>,
): Partial<TimerRecord> {
  const hasOtherTask = targetKey({ taskId: task?.id }) !== targetKey({ taskId });
  const seconds = secondsOf(time);
  return {
    // A timer without a task may still have a project, which stays.
    ...(task ? timerFieldsOf(task) : isIdSet(taskId) && NO_TASK),
    // The end of the former task must not take the timer along.
    ...(hasOtherTask && { taskStatus: null }),
    ...(hasOtherTask && lumivaneTimerId && { hasOwnTask: true }),
    name: name.trim(),
    ...(description !== filled.description && { description }),
    estimateMins: Math.round(secondsOf({ ...estimate, seconds: '' }) / 60),
    ...(seconds !== filled.time && { time: seconds }),
  };
}
