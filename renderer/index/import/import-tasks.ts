import { messageOf } from '@common/errors/message-of';
import type { ServiceTask } from '@common/tasks/records';
import { estimateMinutesOf, timerFieldsOf } from '@common/tasks/timer-fields';
import type { TimerRecord } from '@common/timers/records';
import { counted } from '@common/values/counted';
import type { AlertTone } from '@shared/page/useAlert';
import type { useTimerStore } from '@shared/timers/timer-store';

export interface ImportCounts {
  added: number;
  skipped: number;
  failed: number;
}

function taskToTimerFields(task: ServiceTask, accountUuid: string | null): Partial<TimerRecord> {
  return {
    ...timerFieldsOf(task),
    estimateMins: estimateMinutesOf(task),
    time: 0,
    uuid: accountUuid,
  };
}

/** Adds a timer of this computer for each task that has none, one after another. */
export async function importTasksAsTimers(
  tasks: readonly ServiceTask[],
  store: ReturnType<typeof useTimerStore>,
  accountUuid: string | null,
): Promise<ImportCounts> {
  const timed = new Set(store.timers.map(({ taskId }) => String(taskId)));
  const counts = { added: 0, skipped: 0, failed: 0 };
  for (const task of tasks) {
    if (timed.has(String(task.id))) {
      counts.skipped += 1;
      continue;
    }
    timed.add(String(task.id));
    const fields = taskToTimerFields(task, accountUuid);
    // The list may have become another account's meanwhile.
    const isShown = store.listAccount() === accountUuid;
    const adding = isShown ? store.addTimer(fields) : store.storeTimerForAccount(fields);
    const timer = await adding.catch((error: unknown) => {
      console.error('Error adding a timer for a task:', messageOf(error));
      return null;
    });
    counts[timer ? 'added' : 'failed'] += 1;
  }
  return counts;
}

export function importResult({ added, skipped, failed }: ImportCounts): {
  message: string;
  tone: AlertTone;
} {
  const skippedTasks =
    skipped === 1 ? 'task that already has a timer' : 'tasks that already have timers';
  const message = [
    `Added ${counted(added, 'timer')}.`,
    skipped > 0 && `Skipped ${skipped} ${skippedTasks}.`,
    failed > 0 && `${failed} couldn't be added.`,
  ]
    .filter(Boolean)
    .join(' ');
  if (failed > 0) return { message, tone: 'warning' };
  return { message, tone: added > 0 ? 'success' : 'info' };
}
