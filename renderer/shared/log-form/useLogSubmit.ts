import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { formatMinutes } from '@common/time/minutes-text';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { isLoggableMinutes } from '@common/time-logging/parse-time-text';
import type { ExistingTimelog, LogPayload, LogTarget } from '@common/time-logging/records';
import { isBlocking } from '@common/time-logging/target-problems';
import type { UnconfirmedLog } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { maybeSavedMessage, withSignInHint } from '@shared/api/api-error';
import { holdWindow } from '@shared/page/hold-window';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { useAlreadyLoggedCheck } from '@shared/time-logging/useAlreadyLoggedCheck';
import { useLogTargetCheck } from '@shared/time-logging/useLogTargetCheck';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import {
  loadUnconfirmedLogs,
  sendTimerLog,
  unconfirmedLogText,
} from '@shared/timers/unconfirmed-log';
import { computed, ref, watch } from 'vue';
import { keepBillable } from './remembered-choices';

interface LogSubmitOptions {
  /** Names the window in the log. */
  component: string;
  target: () => LogTarget | null;
  /** What the form says now; null while something is missing. */
  payload: () => LogPayload | null;
  /** Whose time is logged. */
  timerId?: string;
  /** Has the disk know of the log while it is sent; a timer's record does by itself. */
  sendWith?: (post: () => Promise<unknown>) => Promise<unknown>;
  /** With the time logged, does the rest. Never fails, but answers what went wrong as a sentence. */
  afterLog?: (payload: LogPayload, account: AccountRecord) => Promise<string>;
  closeWindow: () => void;
}

/**
 * Logs what a form says, once for each time the person says so. The service is asked before whether
 * the target takes time and whether the same time is there already.
 */
export function useLogSubmit({
  component,
  target,
  payload: readForm,
  timerId,
  sendWith = (post) => post(),
  afterLog,
  closeWindow,
}: LogSubmitOptions) {
  const accounts = useAccountStore();
  const logger = useLogger();
  const { logTime } = useTimeLogging();
  const { findExistingFor } = useAlreadyLoggedCheck();
  const targetCheck = useLogTargetCheck(target);
  const existing = ref<ExistingTimelog | null>(null);
  const isSubmitting = ref(false);
  /** The window takes a moment to go, in which another press would log the time again. */
  let isDone = false;
  let unconfirmed: UnconfirmedLog | null = null;
  const isLookingForExisting = ref(false);
  const isBlocked = computed(() => isBlocking(targetCheck.problem.value));

  // The log that was found is like what the form said then.
  watch(
    () => {
      const { taskId, projectId, minutes, date, startTime } = readForm() ?? {};
      return [accounts.currentAccount?.uuid, taskId, projectId, minutes, date, startTime].join();
    },
    () => (existing.value = null),
  );

  /** Whether the person has seen what speaks against the log. */
  async function isTargetAccepted(): Promise<boolean> {
    const isNews = targetCheck.checking.value;
    const problem = await targetCheck.settle();
    return !isBlocking(problem) && !(problem && isNews);
  }

  /** Digits that were meant as minutes can land in the hours. */
  async function isPlausible({ minutes }: LogPayload): Promise<boolean> {
    if (isLoggableMinutes(minutes)) return true;
    const question = `Log ${formatMinutes(minutes)}? That is more than a day.`;
    return useAlert().showConfirm(question, { title: 'Check the time', confirmText: 'Log anyway' });
  }

  async function isRepeated(payload: LogPayload): Promise<boolean> {
    isLookingForExisting.value = true;
    existing.value = await findExistingFor(payload);
    const isUnwanted = existing.value !== null || !(await isWantedAgain());
    isLookingForExisting.value = false;
    return isUnwanted;
  }

  /**
   * After a log without an answer, finding nothing proves nothing: the service may be late, or the
   * timer went on since and has another start.
   */
  async function isWantedAgain(): Promise<boolean> {
    const earlier = unconfirmed ?? (await unconfirmedLogOfTimer());
    if (!earlier) return true;
    return useAlert().showConfirm(unconfirmedLogText(earlier), {
      title: 'Not confirmed',
      confirmText: 'Log anyway',
    });
  }

  async function unconfirmedLogOfTimer(): Promise<UnconfirmedLog | null> {
    if (!timerId) return null;
    const logs = await loadUnconfirmedLogs({ _id: timerId }).catch(() => null);
    return logs?.get(timerId) ?? null;
  }

  async function send(payload: LogPayload, account: AccountRecord): Promise<void> {
    const release = holdWindow();
    const sentAt = Date.now();
    const post = () => logTime(payload, { account });
    try {
      await (timerId ? sendTimerLog(timerId, payload.minutes, post) : sendWith(post));
    } catch (error) {
      if (!isSurelyUnlogged(error)) unconfirmed = { minutes: payload.minutes, sentAt };
      release();
      return explain(error, payload);
    }
    keepBillable(payload.isBillable);
    void logger.info(component, 'Time logged successfully', { minutes: payload.minutes });
    const remark = await afterLog?.(payload, account);
    release();
    if (remark) await useAlert().showAlert(remark, 'Time logged', { tone: 'warning' });
    isDone = true;
    closeWindow();
  }

  async function explain(error: unknown, payload: LogPayload): Promise<void> {
    const mayBeSaved = !isSurelyUnlogged(error);
    const data = { error: messageOf(error), mayBeSaved };
    void logger.error(component, 'Error logging time', data);
    const { showError } = useAlert();
    if (mayBeSaved) {
      await showError(maybeSavedMessage('Your time'), 'Not confirmed', { tone: 'warning' });
    } else if (!targetCheck.explainFailure(error, payload)) {
      const message = "Couldn't log the time. Check your connection and try again.";
      await showError(withSignInHint(message, error), 'Not logged');
    }
  }

  async function submit({ skipAlreadyLoggedCheck = false } = {}): Promise<void> {
    const payload = readForm();
    const account = accounts.currentAccount;
    if (isSubmitting.value || isBlocked.value || !payload || !account) return;
    isSubmitting.value = true;
    try {
      if (!(await isTargetAccepted())) return;
      if (!skipAlreadyLoggedCheck) {
        if (!(await isPlausible(payload)) || (await isRepeated(payload))) return;
      }
      existing.value = null;
      if (accounts.currentAccount?.uuid === account.uuid) await send(payload, account);
    } finally {
      isSubmitting.value = isDone;
    }
  }

  return {
    problem: targetCheck.problem,
    existing,
    isSubmitting,
    isBlocked,
    buttonText: computed(() => {
      if (isLookingForExisting.value) return 'Checking…';
      return isSubmitting.value ? 'Logging…' : 'Log time';
    }),
    submit,
  };
}

export type LogSubmit = ReturnType<typeof useLogSubmit>;
