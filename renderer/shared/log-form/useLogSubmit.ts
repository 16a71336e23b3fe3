import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { formatMinutes } from '@common/time/minutes-text';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { isLoggableMinutes } from '@common/time-logging/parse-time-text';
import type { ExistingTimelog, LogPayload, TargetIds } from '@common/time-logging/records';
import { isBlocking } from '@common/time-logging/target-problems';
import type { UnconfirmedLog } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { maybeSavedMessage } from '@shared/api/api-error';
import { holdWindow } from '@shared/page/hold-window';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { useSendWhenReady } from '@shared/page/useSendWhenReady';
import { useAlreadyLoggedCheck } from '@shared/time-logging/useAlreadyLoggedCheck';
import { useLogTargetCheck } from '@shared/time-logging/useLogTargetCheck';
import { useTimeLogging, type TimeLoggingOptions } from '@shared/time-logging/useTimeLogging';
import {
  loadUnconfirmedLogs,
  sendTimerLog,
  unconfirmedLogText,
} from '@shared/timers/unconfirmed-log';
import { computed, onScopeDispose, ref, watch } from 'vue';
import { keepBillable } from './remembered-choices';

/** Why the time isn't logged, as far as anybody knows. */
export interface LogFailure {
  error: unknown;
  mayBeSaved: boolean;
}

export const ALREADY_LOGGED = 'This time is already logged.';

interface LogSubmitOptions {
  /** Names the window in the log. */
  component: string;
  /** Whose time is logged, whatever the page shows meanwhile; its current account when absent. */
  account?: AccountRecord | null;
  target: () => TargetIds | null;
  /** What the form says now; null while something is missing. */
  payload: () => LogPayload | null;
  /** Whether the form is still reading what it logs on. */
  isReading?: () => boolean;
  /** What the person has put in, as one text. */
  entered?: () => string;
  /** The timer whose time is logged. */
  timerId?: string;
  /** How the time gets to the service; `logTime` when absent. */
  post?: (payload: LogPayload, options: TimeLoggingOptions) => Promise<unknown>;
  /** Has the disk know of what is sent; that a timer's log is on its way, its record says by itself. */
  sendWith?: (post: () => Promise<unknown>) => Promise<unknown>;
  /** One that an earlier window sent without an answer, or "logged" when the service has the time. */
  earlierLog?: () => UnconfirmedLog | 'logged' | null;
  /** With the time logged, does the rest. Never fails, but answers what went wrong as a sentence. */
  afterLog?: (payload: LogPayload, account: AccountRecord) => Promise<string>;
  /** Says what went wrong, in place of an alert. */
  tellFailure?: (failure: LogFailure) => void | Promise<void>;
  closeWindow: () => void;
}

async function alertFailure({ error, mayBeSaved }: LogFailure): Promise<void> {
  const { showError } = useAlert();
  if (mayBeSaved) {
    await showError(maybeSavedMessage('Your time'), 'Not confirmed', { tone: 'warning' });
  } else {
    // Small windows don't load beforehand what is rarely needed.
    const { withAdvice } = await import('@shared/api/refusal-text');
    await showError(withAdvice("Couldn't log the time.", error), 'Not logged');
  }
}

/**
 * Logs what a form says, once for each time the person says so. The service is asked before whether
 * the target takes time and whether the same time is there already.
 */
export function useLogSubmit({
  component,
  account: ownAccount,
  target,
  payload: readForm,
  isReading = () => false,
  entered = () => JSON.stringify(readForm()),
  timerId,
  post = useTimeLogging().logTime,
  sendWith = (send) => send(),
  earlierLog = () => null,
  afterLog,
  tellFailure = alertFailure,
  closeWindow,
}: LogSubmitOptions) {
  const accounts = useAccountStore();
  const logger = useLogger();
  const { findExistingFor } = useAlreadyLoggedCheck();
  const checkOptions = { account: ownAccount };
  const targetCheck = useLogTargetCheck(target, checkOptions);
  const existing = ref<ExistingTimelog | null>(null);
  const isSubmitting = ref(false);
  /** What comes of it has to be seen here. */
  const isSending = ref(false);
  /** The window takes a moment to go, in which another press would log the time again. */
  let isDone = false;
  /** Whoever closes a form before anything is sent doesn't want it sent. */
  let isClosed = false;
  onScopeDispose(() => {
    isClosed = true;
  });
  let unconfirmed: UnconfirmedLog | null = null;
  const isLookingForExisting = ref(false);
  const accountNow = () => ownAccount ?? accounts.currentAccount;
  const isBlocked = computed(() => isBlocking(targetCheck.problem.value));

  // The log that was found is like what the form said then.
  watch(
    () => {
      const { taskId, projectId, minutes, date, startTime } = readForm() ?? {};
      return [accountNow()?.uuid, taskId, projectId, minutes, date, startTime].join();
    },
    () => (existing.value = null),
  );

  /** Digits that were meant as minutes can land in the hours. */
  async function isPlausible({ minutes }: LogPayload): Promise<boolean> {
    if (isLoggableMinutes(minutes)) return true;
    const question = `Log ${formatMinutes(minutes)}? That is more than a day.`;
    return useAlert().showConfirm(question, { title: 'Check the time', confirmText: 'Log anyway' });
  }

  async function isRepeated(payload: LogPayload): Promise<boolean> {
    isLookingForExisting.value = true;
    existing.value = await findExistingFor(payload, checkOptions);
    const isUnwanted = isClosed || existing.value !== null || !(await isWantedAgain());
    isLookingForExisting.value = false;
    return isUnwanted;
  }

  /**
   * After a log without an answer, finding nothing proves nothing: the service may be late, or the
   * timer went on since and has another start.
   */
  async function isWantedAgain(): Promise<boolean> {
    const earlier = unconfirmed ?? earlierLog() ?? (await unconfirmedLogOfTimer());
    if (!earlier) return true;
    const isLogged = earlier === 'logged';
    return useAlert().showConfirm(isLogged ? ALREADY_LOGGED : unconfirmedLogText(earlier), {
      title: isLogged ? 'Already logged' : 'Not confirmed',
      confirmText: 'Log anyway',
    });
  }

  async function unconfirmedLogOfTimer(): Promise<UnconfirmedLog | null> {
    if (!timerId) return null;
    const logs = await loadUnconfirmedLogs({ _id: timerId }).catch(() => null);
    return logs?.get(timerId) ?? null;
  }

  async function send(payload: LogPayload, account: AccountRecord): Promise<void> {
    const letGo = holdWindow();
    isSending.value = true;
    const release = (): void => {
      isSending.value = false;
      letGo();
    };
    const sentAt = Date.now();
    const send = () => sendWith(() => post(payload, { account }));
    try {
      await (timerId ? sendTimerLog(timerId, payload.minutes, send) : send());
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
    if (mayBeSaved || !targetCheck.explainFailure(error, payload)) {
      await tellFailure({ error, mayBeSaved });
    }
  }

  async function submit({ skipAlreadyLoggedCheck = false } = {}): Promise<void> {
    const payload = readForm();
    const account = accountNow();
    if (isSubmitting.value || isBlocked.value || !payload || !account) return;
    isSubmitting.value = true;
    try {
      if (!(await targetCheck.isAccepted()) || isClosed) return;
      if (!skipAlreadyLoggedCheck) {
        if (!(await isPlausible(payload)) || (await isRepeated(payload))) return;
      }
      existing.value = null;
      if (accountNow()?.uuid === account.uuid && !isClosed) await send(payload, account);
    } finally {
      isSubmitting.value = isDone;
    }
  }

  const sending = useSendWhenReady({
    isReading,
    entered: () => `${accountNow()?.uuid} ${entered()}`,
    send: () => void submit(),
  });

  return {
    problem: targetCheck.problem,
    isAwaited: sending.isAwaited,
    existing,
    isSubmitting,
    isSending,
    isBlocked,
    isLookingForExisting,
    buttonText: computed(() => {
      if (isLookingForExisting.value) return 'Checking…';
      return isSubmitting.value ? 'Logging…' : 'Log time';
    }),
    /** Logs the time as soon as the form knows what it logs on. */
    ask: sending.ask,
    submit,
  };
}

export type LogSubmit = ReturnType<typeof useLogSubmit>;
