import { isIdSet } from '@common/service/ids';
import {
  buildTimelogQuery,
  dailyTargetMinutesFromHours,
  summarizeTimelogs,
  type TotalledTimelog,
} from '@common/timers/totals';
import { reminderScheduleOf } from '@common/timers/working-hours';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useNotifications } from '@shared/notifications/useNotifications';
import { pageBridge } from '@shared/page/page-bridge';
import { readSessionValue, writeSessionValue } from '@shared/page/session-memory';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { computed, onBeforeUnmount, onMounted, watch } from 'vue';
import { useUnavailableTimes } from '../totals/useUnavailableTimes';
import { createReminderScheduler } from './reminder-scheduler';

const FIRED_DAY = 'lvNothingTrackedFired';

/** Reminds the person to track time, for as long as the Timer window's screen lives. */
export function useReminders(): void {
  const timers = useTimerStore();
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const { notifications } = useNotifications();
  const timeOff = useUnavailableTimes();

  const hasRunning = computed(() => timers.timers.some(({ active }) => active));
  const schedule = () => reminderScheduleOf(settings.reminders, settings.workingHours);

  const scheduler = createReminderScheduler({
    getSettings: () => ({ startEnabled: settings.notifyStart, schedule: schedule() }),
    hasActiveTimer: () => hasRunning.value,
    isTrackedToday,
    isDayOff: (dayKey) =>
      timeOff.isDayOff(dayKey, dailyTargetMinutesFromHours(settings.dailyTargetHours)),
    onStartReminder() {
      notifications.reminderToStart(schedule().intervalMinutes);
      refreshTimeOff();
    },
    onNothingTracked() {
      notifications.nothingTrackedToday();
      refreshTimeOff();
    },
    loadFiredDateKey: () => readSessionValue(FIRED_DAY),
    saveFiredDateKey: (dayKey) => writeSessionValue(FIRED_DAY, dayKey),
  });

  /** Also true when nobody can say: better no reminder than a wrong one. */
  async function isTrackedToday(): Promise<boolean> {
    const userId = accounts.currentAccount?.account.user.id;
    if (!isIdSet(userId)) return true;
    const now = Date.now();
    const { response } = await apiClient.get<{ timelogs?: TotalledTimelog[] }>(
      '/projects/api/v3/time.json',
      buildTimelogQuery(now, userId),
      null,
      false,
    );
    if (!Array.isArray(response?.timelogs)) return true;
    return summarizeTimelogs(response.timelogs, now).todayMinutes > 0;
  }

  function refreshTimeOff(): void {
    if (settings.notifyStart || schedule().nothingTrackedEnabled) void timeOff.ensureFresh();
  }

  function refreshAndRearm(): void {
    refreshTimeOff();
    scheduler.rearm();
  }

  watch(hasRunning, scheduler.noteTimerStateChanged);
  watch(
    () => JSON.stringify([settings.notifyStart, settings.reminders, settings.workingHours]),
    refreshAndRearm,
  );
  watch(() => accounts.currentAccount?.uuid, refreshAndRearm);
  watch([timeOff.known, () => settings.dailyTargetHours], scheduler.rearm);

  let endings: (() => void)[] = [];
  onMounted(() => {
    const { onTimeLogged, onWakeOrUnlock } = pageBridge();
    refreshTimeOff();
    if (hasRunning.value) scheduler.noteTimerStateChanged(true);
    else scheduler.rearm();
    endings = [onTimeLogged?.(scheduler.noteTimeLogged), onWakeOrUnlock?.(refreshAndRearm)].filter(
      (end) => end !== undefined,
    );
  });
  onBeforeUnmount(() => {
    scheduler.dispose();
    for (const end of endings) end();
  });
}
