import type { LiveTimer, ServiceEvent } from '@common/timers/records';
import { useSettingsStore } from '@shared/settings/settings-store';
import { log } from './log';
import { idAsNumber } from './service/service-timer';
import type { TimerList } from './timer-list';

interface TaskEventsOptions {
  list: TimerList;
  updateTimer: (id: string, changes: Partial<LiveTimer>) => Promise<boolean>;
  deleteTimer: (id: string, options: { onlyEmpty: boolean }) => Promise<boolean>;
}

/** Timers follow their tasks: a task that ends takes its timer along, or marks it. */
export function createTaskEvents({ list, updateTimer, deleteTimer }: TaskEventsOptions) {
  async function endTask(timer: LiveTimer, ending: 'deleted' | 'completed'): Promise<void> {
    const settings = useSettingsStore();
    const removes = ending === 'deleted' ? settings.removeDeleted : settings.removeCompleted;
    const { _id: timerId, taskId, time, active } = timer;
    // The time of a running timer may be a little old.
    const keepsTime = settings.onlyRemoveEmpty && (time > 0 || active);
    if (removes && !keepsTime) {
      log.info(`Deleting timer for ${ending} task`, { timerId, taskId, time });
      if (await deleteTimer(timerId, { onlyEmpty: settings.onlyRemoveEmpty })) return;
    }
    const note = removes ? ' (has time)' : '';
    log.info(`Marking timer as ${ending}${note}`, { timerId, taskId, ...(removes && { time }) });
    await updateTimer(timerId, { taskStatus: ending });
  }

  return async function handleTaskEvent(
    { actionType, itemId, userId, socketId }: ServiceEvent,
    ownSocketId: string | null,
  ): Promise<void> {
    // A missing id is nobody's own.
    if (socketId && ownSocketId && socketId === ownSocketId) return;
    log.info(`Handling task event: ${actionType}`, { actionType, itemId, userId, socketId });
    const taskId = idAsNumber(itemId);
    const timers = list.timers.value.filter((timer) => idAsNumber(timer.taskId) === taskId);
    if (timers.length === 0) return;
    const timerIds = timers.map(({ _id }) => _id);
    const data = { taskId, actionType, timerIds };
    log.info(`Found ${timers.length} timer(s) for task ${taskId}`, data);
    for (const timer of timers) {
      if (actionType === 'deleted' || actionType === 'completed') await endTask(timer, actionType);
      else if (actionType === 'uncompleted' || actionType === 'reopened') {
        log.info('Clearing completed status for timer', { timerId: timer._id, taskId });
        await updateTimer(timer._id, { taskStatus: null });
      }
    }
  };
}
