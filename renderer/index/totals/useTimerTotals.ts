import { messageOf } from '@common/errors/message-of';
import { isIdSet, isSameId } from '@common/service/ids';
import type { SocketRelayEvent, TargetTotals } from '@common/timers/records';
import {
  buildTimelogQuery,
  buildTotals,
  dailyTargetMinutesFromHours,
  localDateKey,
  summarizeTimelogs,
} from '@common/timers/totals';
import { workingDaysPerWeek, workingHoursOf } from '@common/timers/working-hours';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useNow } from '@shared/kit/dates/useNow';
import { onceShown } from '@shared/page/once-shown';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { computed, onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue';
import {
  SUMMARY_INCLUDE,
  summarizeBreakdown,
  type SummaryIncluded,
  type SummaryTimelog,
} from './breakdown';
import type { SummaryBreakdown, TimeSummaryState } from './records';
import { useUnavailableTimes } from './useUnavailableTimes';

const FRESH_MS = 60_000;
/** Several windows may log at once, and the service counts a log a moment later. */
const PAUSE_AFTER_LOG_MS = 800;

/** One loaded week of the current user's time logs. */
interface TotalsSnapshot {
  accountUuid: string;
  todayKey: string;
  todayMinutes: number;
  weekMinutes: number;
  breakdown: SummaryBreakdown;
  truncated: boolean;
  fetchedAt: number;
}

interface TimelogsAnswer {
  timelogs?: SummaryTimelog[];
  included?: SummaryIncluded;
  meta?: { page?: { hasMore?: boolean } };
}

/** The logged time of the week against the targets, for as long as the Timer window's screen lives. */
export function useTimerTotals() {
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const timers = useTimerStore();
  const timeOff = useUnavailableTimes();
  const clock = useNow(() => 60_000);

  const loaded = shallowRef<TotalsSnapshot | null>(null);
  /** The account whose last load failed. */
  const failedFor = ref<string | null>(null);
  const loading = ref(false);
  let isSummaryOpen = false;
  let underWay: Promise<void> | null = null;
  let mustLoadAgain = false;

  const accountUuid = computed(() => accounts.currentAccount?.uuid ?? null);

  /** What was loaded, while it still speaks of this account and this day. */
  const snapshot = computed(() => {
    const isCurrent =
      loaded.value?.accountUuid === accountUuid.value &&
      loaded.value?.todayKey === localDateKey(clock.now.value);
    return isCurrent ? loaded.value : null;
  });

  async function load(): Promise<void> {
    const account = accountUuid.value;
    const userId = accounts.currentAccount?.account.user.id;
    if (!account || !isIdSet(userId)) return;
    const now = Date.now();
    try {
      const query = { ...buildTimelogQuery(now, userId), include: SUMMARY_INCLUDE };
      const path = '/projects/api/v3/time.json';
      const { response } = await apiClient.get<TimelogsAnswer>(path, query, null, false);
      if (accountUuid.value !== account) return;
      if (!Array.isArray(response?.timelogs)) {
        throw new Error('The time entries response had no timelogs');
      }
      const { timelogs, included = {}, meta } = response;
      loaded.value = {
        accountUuid: account,
        todayKey: localDateKey(now),
        ...summarizeTimelogs(timelogs, now),
        breakdown: summarizeBreakdown(timelogs, included, now),
        truncated: meta?.page?.hasMore === true,
        fetchedAt: Date.now(),
      };
      failedFor.value = null;
    } catch (error) {
      console.warn('Timer totals unavailable:', messageOf(error));
      if (accountUuid.value === account) failedFor.value = account;
    }
  }

  /** Loads until nobody has asked for something newer meanwhile. */
  async function loadUntilSettled(): Promise<void> {
    loading.value = true;
    do {
      mustLoadAgain = false;
      await load();
    } while (mustLoadAgain);
    clock.refresh();
    loading.value = false;
    underWay = null;
  }

  /** Never fails. Without `force`, what is less than a minute old will do. */
  async function refresh({ force = false } = {}): Promise<void> {
    if (!settings.showTimerTotals && !isSummaryOpen) return;
    void timeOff.ensureFresh();
    if (underWay) {
      mustLoadAgain ||= force;
      return underWay;
    }
    clock.refresh();
    if (!force && Date.now() - (snapshot.value?.fetchedAt ?? 0) < FRESH_MS) return;
    underWay = loadUntilSettled();
    return underWay;
  }

  const today = computed(() => localDateKey(clock.now.value));
  watch([accountUuid, today, () => settings.showTimerTotals], () => refresh({ force: true }));
  onceShown(() => void refresh());
  // Nobody tells of what was logged elsewhere while live updates were away, or of a sign-in.
  watch(
    () => timers.websocketAuthenticated,
    (isConnected) => isConnected && refresh(),
  );

  const refreshOnFocus = () => void refresh();
  let pause: ReturnType<typeof setTimeout> | undefined;
  function refreshSoon(): void {
    clearTimeout(pause);
    pause = setTimeout(() => void refresh({ force: true }), PAUSE_AFTER_LOG_MS);
  }

  /** In a tab, say, or on the phone. Colleagues log all day long. */
  function followSite({ eventType, eventData }: SocketRelayEvent): void {
    const userId = accounts.currentAccount?.account.user.id;
    if (eventType === 'time' && isSameId(eventData.userId, userId)) refreshSoon();
  }

  let endings: (() => void)[] = [];
  onMounted(() => {
    window.addEventListener('focus', refreshOnFocus);
    const { onTimeLogged, channels } = window.desktop;
    endings = [
      () => window.removeEventListener('focus', refreshOnFocus),
      onTimeLogged(refreshSoon),
      channels.on('websocket-time-assistant-event', (_sender, event) => followSite(event)),
    ];
  });
  onBeforeUnmount(() => {
    for (const end of endings) end();
    clearTimeout(pause);
  });

  /** Whole, so that the totals aren't summed anew every second. */
  const unloggedMinutes = computed(() => Math.floor(timers.totalSeconds / 60));

  const totals = computed((): TargetTotals | null => {
    if (!snapshot.value) return null;
    const { todayMinutes, weekMinutes } = snapshot.value;
    const workingHours = workingHoursOf({ workingHours: settings.workingHours });
    return buildTotals({
      todayMinutes,
      weekMinutes,
      unloggedSeconds: unloggedMinutes.value * 60,
      dailyTargetMinutes: dailyTargetMinutesFromHours(settings.dailyTargetHours),
      workingDaysPerWeek: workingDaysPerWeek(workingHours),
      workingDays: workingHours.daysOfWeek,
      unavailableByDate: timeOff.unavailableByDate(),
      // The day that the logged time is of.
      now: clock.now.value,
    });
  });

  const summary = computed((): TimeSummaryState => ({
    accountUuid: accountUuid.value,
    hasUser: isIdSet(accounts.currentAccount?.account.user.id),
    loading: loading.value,
    failed: failedFor.value !== null && failedFor.value === accountUuid.value,
    totals: totals.value,
    breakdown: snapshot.value?.breakdown ?? null,
    truncated: snapshot.value?.truncated ?? false,
    fetchedAt: snapshot.value?.fetchedAt ?? null,
  }));

  return {
    totals,
    summary,
    refresh,
    /** While the summary is open, the totals load although their bar is switched off. */
    setSummaryOpen(isOpen: boolean): void {
      isSummaryOpen = isOpen;
      if (isOpen) void refresh();
    },
  };
}
