import { useAccountStore } from '@shared/accounts/account-store';
import { isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { isTimerExistsError } from '@shared/timers/new-timer/prepare-new-timer';
import type { useTimerStore } from '@shared/timers/timer-store';

/**
 * Gives a timer of this computer its counterpart on the service. Answers what to tell the person when
 * that failed; the timer then stays as it was.
 */
export async function createOnService(
  store: ReturnType<typeof useTimerStore>,
  timerId: string,
): Promise<string | null> {
  // Its first start there creates it.
  await store.updateTimer(timerId, { isSynced: true });
  let failure: unknown;
  const onFailure = (error: unknown): void => void (failure = error);
  await store.startTimer(timerId, false, { quiet: true, onFailure });
  if (failure === undefined) return null;
  // It may be there although its answer got lost. Found later, it would become a second timer here.
  if (isMaybeSaved(failure)) {
    await store.activateRunningTimer(await store.loadSyncedTimers(useAccountStore()));
  }
  const timer = store.timers.find(({ _id }) => _id === timerId);
  if (!timer || timer.lumivaneTimerId) return null;
  await store.updateTimer(timerId, { isSynced: false, syncStatus: null, pendingSync: [] });
  return problemOf(failure);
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
