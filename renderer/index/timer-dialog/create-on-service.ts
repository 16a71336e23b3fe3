import type { AccountRecord } from '@common/accounts/records';
import type { SelectedTask } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { isTimerExistsError } from '@shared/timers/new-timer/prepare-new-timer';
import { idAsNumber } from '@shared/timers/service/service-timer';
import { timersApi } from '@shared/timers/service/timers-api';
import type { useTimerStore } from '@shared/timers/timer-store';

/**
 * Gives a timer of this computer its counterpart on the service. Answers what to tell the person when
 * that failed; the timer then stays as it was.
 */
export async function createOnService(
  store: ReturnType<typeof useTimerStore>,
  timerId: string,
  task: SelectedTask,
  account: AccountRecord | null,
): Promise<string | null> {
  const timer = store.timers.find(({ _id }) => _id === timerId);
  if (!timer) return null;
  // First, so that a live event that comes before the answer finds this timer and makes no second
  // one. The service counts from 0, and must not take the time that is here already.
  const pendingSync = timer.time > 0 ? ['time' as const] : [];
  await store.updateTimer(timerId, { isSynced: true, pendingSync });
  try {
    const api = account ? timersApi.forAccount(account) : timersApi;
    const { id, timer: created } = await api.createTimer({
      projectId: task['project-id'] ?? null,
      taskId: task.id,
      description: timer.description,
    });
    const now = new Date().toISOString();
    await store.updateTimer(timerId, {
      lumivaneTimerId: idAsNumber(id),
      lastSyncedAt: now,
      syncStatus: 'synced',
      startedAt: created?.lastStartedAt || now,
    });
    // The service starts what it creates.
    if (!timer.active) await store.startTimer(timerId, true);
    return null;
  } catch (error) {
    console.error('Error creating synced timer:', error);
    // It may be there although its answer got lost. Found later, it would become a second timer here.
    if (isMaybeSaved(error)) {
      await store.activateRunningTimer(await store.loadSyncedTimers(useAccountStore()));
    }
    if (timer.lumivaneTimerId) return null;
    await store.updateTimer(timerId, { isSynced: false, pendingSync: [] });
    return problemOf(error);
  }
}

function problemOf(error: unknown): string {
  if (isMaybeSaved(error)) {
    const message = maybeSavedMessage('The synced timer');
    return `${message} Your changes are saved on this computer only for now.`;
  }
  return isTimerExistsError(error)
    ? 'This task already has a timer on Lumivane, and a task can only have one. Your changes are saved on this computer only.'
    : "Couldn't create the timer on Lumivane. Your changes are saved on this computer only.";
}
