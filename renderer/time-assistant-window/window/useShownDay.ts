import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { computed, watch } from 'vue';
import { useCalendarEvents } from '../calendar/useCalendarEvents';
import { keepEqualRecords } from '../store/keep-equal';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { afterFirstPicture } from './first-picture';
import type { DayViewInputs, TimelineInputs, TrackingState } from './records';
import { withTimelogValues } from './timelog-links';
import { useDayRefresh } from './useDayRefresh';
import { useDayTimelogs } from './useDayTimelogs';
import { useTimelogSync } from './useTimelogSync';

/** Everything that the window knows of one day, kept fresh, and the way from day to day. */
export function useShownDay({ scrollToNow }: { scrollToNow: () => void }) {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const calendar = useCalendarEvents();
  const dayTimelogs = useDayTimelogs();
  const { reconcile } = useTimelogSync(dayTimelogs);
  /** The window goes along when the date changes. */
  let followsToday = true;
  let hasReviewDays = false;

  const isToday = (): boolean => store.selectedDate === store.readToday();

  const reloadTimelogs = (): void => void reconcile(store.selectedDate);
  const reloadCalendar = (): void => void calendar.loadCalendarEvents(store.selectedDate);

  function reloadService(): void {
    reloadCalendar();
    reloadTimelogs();
  }

  function reload(): void {
    void store.loadTimeline();
    reloadService();
  }

  function loadStatus(): void {
    store.loadStatus().catch((error: unknown) => console.error('Failed to load status:', error));
  }

  function loadDaysToReview(): void {
    hasReviewDays = true;
    void store.loadDaysToReview();
  }

  async function refreshDay(): Promise<void> {
    await store.loadTimeline();
    reloadService();
  }

  function refresh(): void {
    if (followsToday && !isToday()) store.setSelectedDate(store.readToday());
    else void refreshDay();
    loadStatus();
  }

  const refreshes = useDayRefresh({
    isToday,
    isStale: () => followsToday && !isToday(),
    refresh,
    refreshDay: () => void refreshDay(),
    refreshService: reloadService,
    onVisible() {
      if (!hasReviewDays) loadDaysToReview();
    },
    onAsked() {
      followsToday = true;
      loadDaysToReview();
      if (isToday()) {
        scrollToNow();
        refreshes.refreshNow();
        return;
      }
      store.setSelectedDate(store.readToday());
      loadStatus();
      refreshes.noteRefreshed();
    },
  });

  function select(date: string): void {
    followsToday = date === store.readToday();
    store.setSelectedDate(date);
  }

  function step(days: number): void {
    const date = addDays(new Date(`${store.selectedDate}T12:00:00`), days);
    const day = tsToLocalDateStr(date.getTime());
    if (day <= store.readToday()) select(day);
  }

  function goToToday(): void {
    const wasToday = isToday();
    select(store.readToday());
    if (wasToday) scrollToNow();
  }

  void afterFirstPicture().then(() => {
    reload();
    if (!document.hidden) loadDaysToReview();
  });
  watch(() => store.selectedDate, reloadService);
  watch(
    () => accounts.currentAccount?.uuid,
    (_uuid, before) => before && reload(),
  );
  watch(
    () => store.timeline?.accountUuid,
    () => hasReviewDays && loadDaysToReview(),
  );

  const trackingState = computed<TrackingState>(() => {
    if (!store.isTracking) return 'off';
    return store.isPaused ? 'paused' : 'tracking';
  });

  /** Those of another day stay only until this one's are there, and are not shown. */
  const hasTimelogs = computed(() => dayTimelogs.loadedFor.value?.date === store.selectedDate);
  const timelogs = computed(() => (hasTimelogs.value ? dayTimelogs.timelogs.value : []));

  const suggestedLogs = computed<typeof store.suggestedLogs>((before) => {
    const { loadedFor } = dayTimelogs;
    const { shownDay, suggestedLogs: own } = store;
    const isOfAccount = loadedFor.value?.accountUuid === shownDay?.accountUuid;
    const shown = isOfAccount ? withTimelogValues(own, timelogs.value) : own;
    return keepEqualRecords(before ?? [], shown);
  });

  const dayInputs = computed<DayViewInputs>(() => ({
    sessions: store.sessions,
    workBlocks: store.workBlocks,
    suggestedLogs: suggestedLogs.value,
    gaps: store.gaps,
    appInfoMap: store.appInfoMap,
    selectedDate: store.selectedDate,
    isToday: store.isToday,
    // Also before it is asked for.
    loading: store.loading || !(store.shownDay || store.timelineError),
    trackingState: trackingState.value,
    timelogs: timelogs.value,
    calendarEvents: calendar.calendarEvents.value,
  }));

  const timelineInputs = computed<TimelineInputs>(() => ({
    ...dayInputs.value,
    timelogsLoading: !hasTimelogs.value && dayTimelogs.error.value === null,
    timelogsError: dayTimelogs.error.value !== null,
    timeBlocks: calendar.timeBlocks.value,
    timeBlocksAskedAt: calendar.timeBlocksAskedAt.value,
    timelogsAskedAt: dayTimelogs.askedAt.value,
    timeBlocksAvailable: calendar.timeBlocksAvailable.value,
    unavailableTimes: calendar.unavailableTimes.value,
    calendarError: Boolean(calendar.error.value),
  }));

  return {
    dayInputs,
    timelineInputs,
    trackingState,
    calendar,
    applyTimelogUpdate: dayTimelogs.applyUpdate,
    select,
    step,
    goToToday,
    reload,
    refreshDay,
    reloadService,
    reloadCalendar,
    reloadTimelogs,
    loadDaysToReview,
  };
}

export type ShownDay = ReturnType<typeof useShownDay>;
