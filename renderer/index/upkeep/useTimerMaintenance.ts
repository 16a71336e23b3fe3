import { isIdSet } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import type { LiveTimer } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useNotifications } from '@shared/notifications/useNotifications';
import { readSessionValue, writeSessionValue } from '@shared/page/session-memory';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { computed, onBeforeUnmount, onMounted, watch } from 'vue';
import { findLongRunning, type ToldLevels } from './long-running';
import { readEndings, readTaskStatuses } from './task-statuses';

const TOLD_LEVELS = 'lvLongRunningAlerts';
const SHORTEST_BETWEEN_SWEEPS_MS = 180_000;
const SWEEP_MS = 300_000;
const ALERT_CHECK_MS = { running: 60_000, resting: 300_000 };

/**
 * Keeps the timers in step with their tasks and tells of timers left running, for as long as the Timer
 * window's screen lives.
 */
export function useTimerMaintenance() {
  const timers = useTimerStore();
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const { notifications } = useNotifications();

  const hasRunning = computed(() => timers.timers.some(({ active }) => active));
  let told: ToldLevels | undefined;
  let lastSweep = 0;
  let alertChecks: ReturnType<typeof setInterval> | undefined;
  let sweeps: ReturnType<typeof setInterval> | undefined;

  async function checkTaskStatus({ force = false } = {}): Promise<void> {
    const account = accounts.currentAccount;
    const withTask = timers.timers.filter(
      // While an account switch is under way, the list may still be another's.
      ({ taskId, uuid }) => isIdSet(taskId) && (!uuid || uuid === account?.uuid),
    );
    if (!account || withTask.length === 0) return;
    // Either way, since the clock may have been set back.
    const isSoon = Math.abs(Date.now() - lastSweep) < SHORTEST_BETWEEN_SWEEPS_MS;
    if (isSoon && !force) return;
    lastSweep = Date.now();

    const client = apiClient.forAccount(account);
    const taskIds = [...new Set(withTask.map(({ taskId }) => String(taskId)))];
    const statuses = await readTaskStatuses(client, taskIds).catch(() => null);
    if (!statuses || accounts.currentAccount?.uuid !== account.uuid) return;
    const endings = await readEndings(
      client,
      taskIds.filter((id) => !statuses.has(id)),
    );
    for (const { _id, taskId, taskStatus } of withTask) {
      const id = String(taskId);
      const ending = statuses.get(id) === 'completed' ? 'completed' : endings.get(id);
      if (ending && ending !== taskStatus) await timers.updateTimer(_id, { taskStatus: ending });
    }
    await pruneTimers();
  }

  function mustGo({ taskStatus, time, active }: LiveTimer): boolean {
    const isUnwanted =
      (taskStatus === 'deleted' && settings.removeDeleted) ||
      (taskStatus === 'completed' && settings.removeCompleted);
    // The time of a running timer may be a little old.
    const isEmpty = time === 0 && !active;
    return isUnwanted && (isEmpty || !settings.onlyRemoveEmpty);
  }

  async function pruneTimers(): Promise<void> {
    const removed = { deleted: 0, completed: 0 };
    for (const timer of [...timers.timers]) {
      const { _id, taskStatus } = timer;
      if (!taskStatus || !timers.timers.includes(timer) || !mustGo(timer)) continue;
      // Nobody asked for it, so nobody is told when the service refuses; the next sweep tries again.
      const options = { quiet: true, onlyEmpty: settings.onlyRemoveEmpty };
      if (await timers.deleteTimer(_id, false, options)) removed[taskStatus] += 1;
    }
    notifications.timersPruned(removed.deleted, 'deleted');
    notifications.timersPruned(removed.completed, 'completed');
  }

  function checkLongRunning(): void {
    told ??= readToldLevels();
    const found = findLongRunning(timers.timers, told);
    for (const { name, hours } of found.alerts) notifications.timerLongRunning(name, hours);
    const [before, after] = [told, found.told].map((levels) => JSON.stringify(levels));
    told = found.told;
    if (after !== undefined && after !== before) writeSessionValue(TOLD_LEVELS, after);
  }

  function restartAlertChecks(): void {
    clearInterval(alertChecks);
    const isQuick = hasRunning.value && !document.hidden;
    const period = isQuick ? ALERT_CHECK_MS.running : ALERT_CHECK_MS.resting;
    alertChecks = setInterval(checkLongRunning, period);
  }

  function startSweeps(): void {
    stopSweeps();
    if (timers.timers.some(({ taskId }) => isIdSet(taskId))) {
      sweeps = setInterval(() => void checkTaskStatus(), SWEEP_MS);
    }
    void checkTaskStatus();
  }

  function stopSweeps(): void {
    clearInterval(sweeps);
    sweeps = undefined;
  }

  /** Once settings, accounts and timers are loaded. */
  function startMaintenance(): void {
    stopMaintenance();
    restartAlertChecks();
    if (!document.hidden) startSweeps();
    checkLongRunning();
  }

  function stopMaintenance(): void {
    clearInterval(alertChecks);
    alertChecks = undefined;
    stopSweeps();
  }

  function followVisibility(): void {
    if (alertChecks === undefined) return;
    restartAlertChecks();
    if (document.hidden) stopSweeps();
    else startSweeps();
  }

  watch(hasRunning, () => alertChecks !== undefined && restartAlertChecks());
  onMounted(() => document.addEventListener('visibilitychange', followVisibility));
  onBeforeUnmount(() => {
    document.removeEventListener('visibilitychange', followVisibility);
    stopMaintenance();
  });

  return { checkTaskStatus, pruneTimers, checkLongRunning, startMaintenance, stopMaintenance };
}

function readToldLevels(): ToldLevels {
  try {
    const stored: unknown = JSON.parse(readSessionValue(TOLD_LEVELS) ?? '');
    if (!isRecord(stored)) return {};
    const levels = Object.entries(stored).filter(([, level]) => typeof level === 'number');
    return Object.fromEntries(levels) as ToldLevels;
  } catch {
    return {};
  }
}
