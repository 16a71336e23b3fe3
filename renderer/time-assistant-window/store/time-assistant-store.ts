import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import type { DayTimeline } from '@common/time-assistant/records/day';
import { messageOf } from '@common/errors/message-of';
import { getTodayStr } from '@common/time/local-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { defineStore } from 'pinia';
import { computed, ref, shallowRef } from 'vue';
import { createCalendarEventStates } from './calendar-event-states';
import { createDayEdits, type DayContext } from './day-edits';
import { isSameSession, keepEqual, keepEqualRecords } from './keep-equal';
import { createRecordingStatus } from './recording-status';
import { createReviewDays } from './review-days';

/**
 * What the page shows of the Time Assistant's engine, and every change of it. An edit goes to the day
 * on the screen, unless the caller says which: a dialog takes `shownDay` when it opens and passes it on.
 * Failures of the engine reach the caller as sentences.
 */
export const useTimeAssistantStore = defineStore('timeAssistant', () => {
  const accounts = useAccountStore();
  const today = ref(getTodayStr());
  const selectedDate = ref(today.value);
  const isToday = computed(() => selectedDate.value === today.value);

  // A busy day has thousands of records: they are replaced, never changed, and so need no watching.
  const timeline = shallowRef<DayTimeline | null>(null);
  const appInfoMap = shallowRef<Record<string, AppInfo>>({});
  const loading = ref(false);
  const timelineError = ref<{ date: string; message: string } | null>(null);
  const dayLoads = createLatestOnly();

  /** What the page lists. Of another day, which is there until this one has come, it shows nothing. */
  const selectedDay = computed(() =>
    timeline.value?.date === selectedDate.value ? timeline.value : null,
  );
  const sessions = computed(() => selectedDay.value?.sessions ?? []);
  const workBlocks = computed(() => selectedDay.value?.workBlocks ?? []);
  const suggestedLogs = computed(() => selectedDay.value?.suggestedLogs ?? []);
  const appSummary = computed(() => selectedDay.value?.appSummary ?? []);
  const gaps = computed(() => selectedDay.value?.gaps ?? []);
  const totalTrackedMs = computed(() => selectedDay.value?.totalTrackedMs ?? 0);
  const totalWorkBlockMs = computed(() => selectedDay.value?.totalWorkBlockMs ?? 0);

  const withStatus = (...wanted: string[]) =>
    suggestedLogs.value.filter(({ status }) => wanted.includes(status));
  const pendingSuggestions = computed(() => withStatus('pending'));
  const acceptedSuggestions = computed(() => withStatus('accepted', 'edited'));
  const discardedSuggestions = computed(() => withStatus('discarded'));
  const readyToLogSuggestions = computed(() =>
    acceptedSuggestions.value.filter(({ projectId }) => projectId),
  );

  /** Of the timeline shown, made when somebody asks. */
  let sessionsById: ReadonlyMap<string, ActivitySession> | null = null;
  let shownSessions: readonly ActivitySession[] = [];

  function show(shown: DayTimeline | null): void {
    timeline.value = shown;
    shownSessions = shown?.sessions ?? [];
    sessionsById = null;
  }

  /**
   * Sessions by their ids. Nothing that asks here is drawn again because of a new session elsewhere: a
   * block or suggestion whose own sessions changed is a new record.
   */
  function sessionsOf(ids: readonly string[]): ActivitySession[] {
    const byId = (sessionsById ??= new Map(shownSessions.map((one) => [one.id, one])));
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  const shownDay = computed<DayContext | null>(() => {
    const shown = selectedDay.value;
    return shown && { date: shown.date, accountUuid: shown.accountUuid ?? null };
  });

  /** This page's own: it can wait in its tab while the app is on another one. */
  const currentAccountUuid = async (): Promise<string | null> =>
    accounts.currentAccount?.uuid ?? (await pageBridge().getCurrentAccountUuid?.()) ?? null;

  const { reviewFrom, ...reviewDays } = createReviewDays(currentAccountUuid);

  /** The date now: the page may stay open past midnight. */
  function readToday(): string {
    today.value = getTodayStr();
    return today.value;
  }

  async function loadAppInfo(): Promise<void> {
    const load = pageBridge().timeAssistantGetAppInfo;
    if (load) appInfoMap.value = keepEqual(appInfoMap.value, (await load()) ?? {});
  }

  async function loadTimeline(date = selectedDate.value): Promise<void> {
    const load = pageBridge().getDayTimeline;
    if (!load) return;
    const isLatest = dayLoads.start();
    loading.value = true;
    try {
      const accountUuid = await currentAccountUuid();
      // Nobody works on one account's day while the page is on another.
      const shownAccount = timeline.value?.accountUuid ?? null;
      if (isLatest() && shownAccount !== accountUuid) show(null);
      const loaded = await load(date, accountUuid);
      if (!isLatest()) return;
      show(withKeptRecords(timeline.value, loaded));
      timelineError.value = null;
      reviewFrom(loaded);
      loadAppInfo().catch((error: unknown) => console.error('Failed to load app info:', error));
    } catch (error) {
      if (!isLatest()) return;
      console.error('Failed to load timeline:', error);
      timelineError.value = { date, message: messageOf(error) };
      if (timeline.value?.date !== date) show(null);
    } finally {
      if (isLatest()) loading.value = false;
    }
  }

  /** Choosing a day shows it as soon as it is there; nobody waits for it. */
  function setSelectedDate(date: string): void {
    selectedDate.value = date;
    void loadTimeline(date);
  }

  async function clearData(): Promise<void> {
    const clear = pageBridge().timeAssistantClearData;
    if (!clear) return;
    await clear();
    show(null);
  }

  const currentDay = async (): Promise<DayContext> =>
    shownDay.value ?? { date: selectedDate.value, accountUuid: await currentAccountUuid() };

  return {
    ...createRecordingStatus(),

    selectedDate,
    isToday,
    readToday,
    setSelectedDate,
    timeline,
    loading,
    timelineError,
    shownDay,
    loadTimeline,
    clearData,
    sessions,
    sessionsOf,
    workBlocks,
    suggestedLogs,
    appSummary,
    gaps,
    totalTrackedMs,
    totalWorkBlockMs,
    pendingSuggestions,
    acceptedSuggestions,
    readyToLogSuggestions,
    discardedSuggestions,
    appInfoMap,
    loadAppInfo,

    ...reviewDays,
    ...createDayEdits({ currentDay, loadTimeline }),
    ...createCalendarEventStates(currentAccountUuid),
  };
});

function withKeptRecords(before: DayTimeline | null, after: DayTimeline): DayTimeline {
  if (before?.date !== after.date) return after;
  return {
    ...after,
    sessions: keepEqualRecords(before.sessions, after.sessions, isSameSession),
    workBlocks: keepEqualRecords(before.workBlocks, after.workBlocks),
    suggestedLogs: keepEqualRecords(before.suggestedLogs, after.suggestedLogs),
    appSummary: keepEqual(before.appSummary, after.appSummary),
    gaps: keepEqual(before.gaps, after.gaps),
  };
}
