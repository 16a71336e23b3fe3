import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet, isSameId } from '@common/service/ids';
import { timerFieldsOf } from '@common/tasks/timer-fields';
import type {
  AddTimerWindowResult,
  NewTimerForm,
  TimerCreation,
  TimerRecord,
} from '@common/timers/records';
import { ApiError, isMaybeSaved, maybeSavedMessage, withSignInHint } from '@shared/api/api-error';
import type { AlertTone } from '@shared/page/useAlert';
import { lostAnswers } from '../service/lost-answers';
import { idAsNumber } from '../service/service-timer';
import { timersApi } from '../service/timers-api';
import type { AddOptions } from '../timer-record';
import type { useTimerStore } from '../timer-store';

/** What becomes of a form: a new timer, or one that exists already. */
export type NewTimerPlan = AddTimerWindowResult;

interface NewTimerRequest {
  form: NewTimerForm;
  existingTimers: readonly Pick<TimerRecord, '_id' | 'taskId'>[];
  accountUuid: string | null;
  account?: AccountRecord | null;
  /** When the person asked, if the form was filled only afterwards. */
  creation?: TimerCreation;
  /** Hears when the service is asked for the timer, and when that came to nothing. */
  followCreation?: (creation: TimerCreation) => void;
  showAlert: (message: string, title?: string, options?: { tone?: AlertTone }) => Promise<unknown>;
}

/** To be made when the person presses. */
export function newTimerCreation(): TimerCreation {
  const at = Date.now();
  return { id: `${at}-${Math.random()}`, at, isUnderWay: true };
}

/** Null when nothing is to be done: the reason was shown. */
export async function prepareNewTimer({
  form,
  existingTimers,
  accountUuid,
  account = null,
  creation = newTimerCreation(),
  followCreation,
  showAlert,
}: NewTimerRequest): Promise<NewTimerPlan | null> {
  const { name, time, task, project, description, autoStart, syncWithLumivane } = form;
  const timer: Partial<TimerRecord> = { name, time, description, uuid: accountUuid ?? null };
  if (task) {
    Object.assign(timer, timerFieldsOf(task), { name });
    const existing = existingTimers.find(({ taskId }) => isSameId(taskId, task.id));
    if (existing) {
      await showAlert('A timer for this task already exists, so it was selected.');
      return { existingTimerId: existing._id };
    }
  } else if (isIdSet(project?.id)) {
    const company = project.company?.name ?? '';
    Object.assign(timer, { projectId: project.id, project: project.name ?? '', company });
  }
  const hasTarget = task ? isIdSet(task.id) : isIdSet(project?.id);
  if (!syncWithLumivane || !hasTarget) return { timer, autoStart, startedOnLumivane: false };

  followCreation?.(creation);
  try {
    const api = account && account.uuid === accountUuid ? timersApi.forAccount(account) : timersApi;
    const { projectId = null, taskId } = timer;
    const created = await api.createTimer({ projectId, taskId, description });
    Object.assign(timer, {
      isSynced: true,
      lumivaneTimerId: idAsNumber(created.id),
      lastSyncedAt: new Date().toISOString(),
      syncStatus: 'synced',
      // The service counts from 0 and gets the time that was typed when the timer stops.
      pendingSync: time > 0 ? ['time'] : [],
      startedAt: created.timer?.lastStartedAt ?? null,
    });
    // The service starts what it creates.
    return { timer, autoStart: false, startedOnLumivane: true, creation };
  } catch (error) {
    followCreation?.({ ...creation, isUnderWay: false });
    console.error('Error creating synced timer:', error);
    lostAnswers.note(error);
    await showAlert(...creationProblem(error));
    return null;
  }
}

function creationProblem(error: unknown): [string, string, { tone: AlertTone }] {
  if (isMaybeSaved(error)) return [maybeSavedMessage('The timer'), '', { tone: 'warning' }];
  if (isTimerExistsError(error)) {
    const message = 'This task already has a timer on Lumivane, and a task can only have one.';
    return [message, '', { tone: 'warning' }];
  }
  const message = "Couldn't create the timer on Lumivane. Check your connection and try again.";
  return [withSignInHint(message, error), '', { tone: 'danger' }];
}

/** Only the service's answer says so; the message names the status alone. */
export function isTimerExistsError(error: unknown): boolean {
  const body = error instanceof ApiError ? (error.body ?? '') : '';
  const text = `${messageOf(error)} ${body}`.toLowerCase();
  return text.includes('timer') && /exist|duplicate|already/.test(text);
}

export const NOT_ADDED = "Couldn't save the timer on this computer, so it wasn't added. Try again.";

/** Answers whether the timer is there now. */
export async function commitNewTimer(
  store: ReturnType<typeof useTimerStore>,
  plan: NewTimerPlan,
  options?: AddOptions,
): Promise<boolean> {
  if ('existingTimerId' in plan) {
    const existing = store.timers.find(({ _id }) => _id === plan.existingTimerId);
    if (existing) void store.selectTimer(existing);
    return true;
  }
  const { timer, autoStart, startedOnLumivane, creation = newTimerCreation() } = plan;
  if (startedOnLumivane) return store.addCreatedTimer(timer, creation);
  const shownAccount = store.listAccount();
  if (timer.uuid && shownAccount && timer.uuid !== shownAccount) {
    return (await store.storeTimerForAccount(timer)) !== null;
  }
  return (await store.addTimer(timer, autoStart, options)) !== null;
}
