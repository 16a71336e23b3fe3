import { messageOf } from '@common/errors/message-of';
import { isIdSet, targetKey, type ServiceId } from '@common/service/ids';
import type { SelectedTask } from '@common/tasks/records';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import type { ExistingTimelog } from '@common/time-logging/records';
import { keptTimeMessage, unloggedSeconds } from '@common/time-logging/timer-log';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { ApiError } from '@shared/api/api-error';
import { refusalText } from '@shared/api/refusal-text';
import { keepBillable, wasBillable } from '@shared/log-form/remembered-choices';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useAlreadyLoggedCheck } from '@shared/time-logging/useAlreadyLoggedCheck';
import { useTargetChecks } from '@shared/time-logging/useTargetChecks';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { useTimerStore } from '@shared/timers/timer-store';
import { loadUnconfirmedLogs, sendTimerLog } from '@shared/timers/unconfirmed-log';
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue';
import {
  bulkLogRowOf,
  isBlocked,
  isToLog,
  missingIn,
  payloadOf,
  type BulkLogRow,
} from './bulk-log-row';

const COMPONENT = 'BulkLogTimersModal';

/** Logs several timers, one after the other, each at most once. */
export function useBulkLog(timers: readonly TimerRecord[], onLogged: (ids: string[]) => void) {
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const timerStore = useTimerStore();
  const logger = useLogger();
  const { logTime, markTaskComplete } = useTimeLogging();
  const { checkPayloads, rematch } = useAlreadyLoggedCheck();
  const { checkTargets, problemFromError } = useTargetChecks();

  /** The one that the timers were chosen in. */
  const account = accounts.currentAccount;
  const rows = ref(timers.map((timer) => bulkLogRowOf(timer, settings.roundTimeToNearest)));
  const options = reactive({
    isBillable: wasBillable(),
    marksComplete: settings.markComplete,
    resetsTimers: settings.resetTimer,
  });
  const run = reactive({
    isLogging: false,
    isChecking: true,
    isFinished: false,
    done: 0,
    total: 0,
  });
  /** What the last run took. */
  const batch = shallowRef<BulkLogRow[]>([]);
  const toLog = computed(() => rows.value.filter(isToLog));
  /** Of which the dialog tells the sums. */
  const summed = computed(() => (batch.value.length > 0 ? batch.value : toLog.value));
  const canLog = computed(
    () => !run.isLogging && toLog.value.length > 0 && toLog.value.every((row) => !missingIn(row)),
  );

  /** The person's logs of those days, for rows that get another task. */
  let timelogs: ExistingTimelog[] | null = null;
  let userId: ServiceId | null = null;
  let checks: Promise<unknown> = checkAll().finally(() => (run.isChecking = false));
  let rowUnderWay: Promise<void> | null = null;
  let isQuitting = false;

  async function checkAll(): Promise<void> {
    const payloads = rows.value.map((row) => payloadOf(row, false));
    await Promise.all([
      loadUnconfirmedLogs()
        .then((logs) =>
          eachPending((row) => {
            row.isUnconfirmed = logs.has(row.timerId);
            if (row.isUnconfirmed) row.included = false;
          }),
        )
        .catch(() => undefined),
      checkPayloads(payloads).then((found) => {
        ({ timelogs, userId } = found);
        eachPending((row) => {
          // By now it may have another task.
          row.alreadyLogged = rematch(payloadOf(row, false), timelogs, userId);
          if (row.alreadyLogged) row.included = false;
        });
      }),
      checkTargets(payloads).then(({ problems }) => {
        eachPending((row, index) => {
          // One with another task is asked about by itself.
          if (targetKey(row) !== targetKey(payloads[index] ?? {})) return;
          row.targetProblem = problems[index] ?? null;
          if (isBlocked(row)) row.included = false;
        });
      }),
    ]);
  }

  function eachPending(change: (row: BulkLogRow, index: number) => void): void {
    rows.value.forEach((row, index) => {
      if (row.status === 'pending') change(row, index);
    });
  }

  function setTask(row: BulkLogRow, task: SelectedTask): void {
    if (run.isLogging) return;
    const wasBlocked = isBlocked(row);
    row.taskId = task.id;
    row.task = task.content;
    row.projectId = task['project-id'] ?? row.projectId;
    row.project = task['project-name'] ?? row.project;
    row.targetProblem = null;
    row.isRefused = false;
    row.alreadyLogged = rematch(payloadOf(row, false), timelogs, userId);
    if (row.alreadyLogged) row.included = false;
    checks = Promise.all([checks, checkTarget(row, wasBlocked)]);
  }

  async function checkTarget(row: BulkLogRow, wasBlocked: boolean): Promise<void> {
    const { taskId } = row;
    const { problems } = await checkTargets([payloadOf(row, false)]);
    if (row.taskId !== taskId) return;
    row.targetProblem = problems[0] ?? null;
    if (isBlocked(row)) row.included = false;
    else if (wasBlocked && !row.alreadyLogged && !row.isUnconfirmed) row.included = true;
  }

  async function logRow(row: BulkLogRow): Promise<void> {
    const payload = payloadOf(row, options.isBillable);
    Object.assign(row, { status: 'logging', error: '', isRefused: false, warnings: [] });
    try {
      if (accounts.currentAccount?.uuid !== account?.uuid) {
        const message = 'The account was switched, so it was not logged';
        throw new ApiError(message, { notSent: true });
      }
      await sendTimerLog(row.timerId, row.minutes, () => logTime(payload, { account }));
    } catch (error) {
      if (isSurelyUnlogged(error)) {
        const refusal = problemFromError(error, payload);
        const reason = refusalText(error);
        row.error = refusal?.message ?? (reason || messageOf(error) || 'Unknown error');
        row.isRefused = reason !== '';
        if (refusal) row.targetProblem = refusal;
        row.status = 'failed';
      } else row.status = 'uncertain';
      return;
    }
    row.status = 'logged';
    await settle(row);
  }

  /** The account was switched while the time was on its way. */
  const readLeftTimer = (_id: string): Promise<TimerRecord | undefined> =>
    window.desktop.dbLoadTimers({ _id }).then(
      ([timer]) => timer,
      () => undefined,
    );

  async function settle(row: BulkLogRow): Promise<void> {
    const timer = timerStore.timers.find(({ _id }) => _id === row.timerId);
    const left = timer ? undefined : await readLeftTimer(row.timerId);
    // It went on while the dialog was open.
    const counted = timerStore.timeAt(row.timerId, Date.now()) ?? (timer ?? left)?.time ?? 0;
    const unlogged = unloggedSeconds(counted, row);
    if (unlogged > 0) row.warnings.push(keptTimeMessage(unlogged));
    await timerStore
      .settleLoggedTimer(row.timerId, { reset: options.resetsTimers, unlogged, left })
      .catch((error: unknown) => row.warnings.push(messageOf(error)));
    // Last: the end of a task can take its timer along, which then couldn't be found to settle.
    if (options.marksComplete && isIdSet(row.taskId)) {
      await markTaskComplete(row.taskId, { account }).catch(() =>
        row.warnings.push("The task couldn't be marked complete."),
      );
    }
  }

  async function logAll(): Promise<void> {
    run.isChecking = true;
    await checks;
    run.isChecking = false;
    const taken = toLog.value.filter((row) => !missingIn(row));
    if (taken.length === 0) return;
    batch.value = taken;
    Object.assign(run, { done: 0, total: taken.length });
    for (const row of taken) {
      if (isQuitting) break;
      rowUnderWay = logRow(row);
      await rowUnderWay;
      run.done += 1;
    }
    run.isFinished = true;
    const having = (wanted: BulkLogRow['status']) =>
      taken.filter(({ status }) => status === wanted).length;
    void logger.info(COMPONENT, 'Logged selected timers', {
      logged: having('logged'),
      failed: having('failed'),
      uncertain: having('uncertain'),
    });
    keepBillable(options.isBillable);
    onLogged(rows.value.filter(({ status }) => status === 'logged').map(({ timerId }) => timerId));
  }

  async function log(): Promise<void> {
    if (!canLog.value) return;
    run.isLogging = true;
    try {
      await logAll();
    } catch (error) {
      run.isFinished = true;
      void logger.error(COMPONENT, 'Bulk log stopped', { error: messageOf(error) });
    } finally {
      run.isLogging = false;
    }
  }

  // A timer whose time was just logged is settled before the app goes; the others keep theirs.
  const forgetQuit = saveBeforeQuit(() => {
    isQuitting = true;
    return rowUnderWay;
  });
  onScopeDispose(forgetQuit);

  return { rows, options, run, toLog, summed, canLog, setTask, log };
}
