import { isLogged } from '@common/time-assistant/logged';
import type {
  ActivitySession,
  AppInfo,
  CalendarEventChanges,
  CalendarEventState,
  DayTimeline,
  DayToReview,
  LoggedDetails,
  MergeAroundLogged,
  SuggestionChanges,
  TimeAssistantStatus,
  Unmerge,
} from '@common/time-assistant/records';
import { messageOf } from '@common/errors/message-of';
import { getTodayStr } from '@common/time/local-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { defineStore } from 'pinia';
import { computed, ref, shallowRef } from 'vue';
import { isSameSession, keepEqual, keepEqualRecords } from './keep-equal';

/** Whose day, and which: what an edit is made on. */
export interface DayContext {
  /** "YYYY-MM-DD". */
  date: string;
  accountUuid: string | null;
}

/**
 * What the page shows of the Time Assistant's engine, and every change of it. An edit goes to the day
 * on the screen, unless the caller says which: a dialog takes `shownDay` when it opens and passes it on.
 * Failures of the engine reach the caller as sentences.
 */
export const useTimeAssistantStore = defineStore('timeAssistant', () => {
  const accounts = useAccountStore();
  const isTracking = ref(false);
  const isPaused = ref(false);
  const pausedUntil = ref<number | null>(null);
  const currentApp = ref<string | null>(null);
  const needsScreenRecordingPermission = ref(false);

  const today = ref(getTodayStr());
  const selectedDate = ref(today.value);
  const isToday = computed(() => selectedDate.value === today.value);

  // A busy day has thousands of records: they are replaced, never changed, and so need no watching.
  const timeline = shallowRef<DayTimeline | null>(null);
  const appInfoMap = shallowRef<Record<string, AppInfo>>({});
  const loading = ref(false);
  const timelineError = ref<{ date: string; message: string } | null>(null);
  const dayLoads = createLatestOnly();

  const daysToReview = shallowRef<DayToReview[]>([]);
  const daysToReviewLoading = ref(false);
  /** Whose days those are; undefined before the first load. */
  let reviewAccount: string | null | undefined;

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

  /** The date now: the page may stay open past midnight. */
  function readToday(): string {
    today.value = getTodayStr();
    return today.value;
  }

  function updateStatus(status: TimeAssistantStatus): void {
    isTracking.value = status.isRunning;
    takePause(status);
    currentApp.value = status.currentApp;
    const needsPermission = status.needsScreenRecordingPermission;
    if (needsPermission !== undefined) needsScreenRecordingPermission.value = needsPermission;
  }

  function takePause(status: TimeAssistantStatus): void {
    isPaused.value = status.isPaused;
    pausedUntil.value = status.pausedUntil ?? null;
  }

  async function loadStatus(): Promise<void> {
    const status = await pageBridge().timeAssistantGetStatus?.();
    if (!status) return;
    const { needsScreenRecordingPermission = false } = status;
    updateStatus({ ...status, needsScreenRecordingPermission });
  }

  async function pause(): Promise<void> {
    const status = await pageBridge().timeAssistantPause?.();
    if (status) takePause(status);
  }

  async function resume(): Promise<void> {
    const status = await pageBridge().timeAssistantResume?.();
    if (status) takePause(status);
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

  /** What was done on a past day shows in the list without asking the engine. */
  function reviewFrom({ date, accountUuid = null, suggestedLogs: suggestions }: DayTimeline): void {
    if (date >= getTodayStr() || accountUuid !== reviewAccount) return;
    const open = suggestions.filter((one) => one.status !== 'discarded' && !isLogged(one));
    const durationMs = open.reduce(
      (sum, { startTime, endTime }) => sum + Math.max(0, endTime - startTime),
      0,
    );
    const others = daysToReview.value.filter((day) => day.date !== date);
    const days = open.length ? [...others, { date, count: open.length, durationMs }] : others;
    daysToReview.value = days.sort((one, other) => (one.date < other.date ? 1 : -1));
  }

  async function loadDaysToReview(): Promise<void> {
    const load = pageBridge().getDaysToReview;
    if (!load || daysToReviewLoading.value) return;
    daysToReviewLoading.value = true;
    try {
      let accountUuid: string | null;
      let days: DayToReview[];
      do {
        accountUuid = await currentAccountUuid();
        days = await load(accountUuid);
      } while (accountUuid !== (await currentAccountUuid()));
      daysToReview.value = Array.isArray(days) ? days : [];
      reviewAccount = accountUuid;
    } catch (error) {
      console.error('Failed to load days to review:', error);
    } finally {
      daysToReviewLoading.value = false;
    }
  }

  async function contextOf(context?: DayContext | null): Promise<DayContext> {
    const known = context ?? shownDay.value;
    return known ?? { date: selectedDate.value, accountUuid: await currentAccountUuid() };
  }

  /**
   * Makes an edit and shows what came of it. `send` answers nothing where the bridge lacks the
   * operation; then nothing happens.
   */
  async function edit<Answer>(
    context: DayContext | null | undefined,
    send: (date: string, accountUuid: string | null) => Promise<Answer> | undefined,
  ): Promise<Answer | null> {
    const { date, accountUuid } = await contextOf(context);
    const sent = send(date, accountUuid);
    if (!sent) return null;
    const answer = await sent;
    await loadTimeline();
    return answer;
  }

  /**
   * Notes the time log that a suggestion became. Give its `startTime` and `endTime` of when the person
   * began: what was recorded since is then suggested anew.
   */
  async function acceptSuggestion(
    id: string,
    details: LoggedDetails,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().acceptSuggestion?.(id, date, accountUuid, toPlain(details)),
    );
  }

  /*
   * These two follow each other in numbers, when the day's time logs are compared with it or many
   * suggestions are logged together. So they load nothing: the caller does, once after the last.
   */

  async function linkSuggestion(
    id: string,
    details: LoggedDetails,
    { date, accountUuid }: DayContext,
  ): Promise<void> {
    await pageBridge().acceptSuggestion?.(id, date, accountUuid, toPlain(details));
  }

  async function revertLoggedSuggestion(id: string, context?: DayContext | null): Promise<void> {
    const { date, accountUuid } = await contextOf(context);
    await pageBridge().revertLoggedSuggestion?.(id, date, accountUuid);
  }

  async function discardSuggestion(id: string, context?: DayContext | null): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().discardSuggestion?.(id, date, accountUuid),
    );
  }

  async function restoreSuggestion(id: string, context?: DayContext | null): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().restoreSuggestion?.(id, date, accountUuid),
    );
  }

  async function updateSuggestion(
    id: string,
    updates: SuggestionChanges,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().updateSuggestion?.(id, date, accountUuid, toPlain(updates)),
    );
  }

  async function splitSuggestion(
    id: string,
    atMs: number,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().splitSuggestion?.(id, atMs, date, accountUuid),
    );
  }

  async function splitWorkBlock(
    blockId: string,
    atMs: number,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().splitWorkBlock?.(blockId, atMs, date, accountUuid),
    );
  }

  async function mergeWorkBlocks(
    blockIds: readonly string[],
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().mergeWorkBlocks?.([...blockIds], date, accountUuid),
    );
  }

  const mergeWorkBlocksAroundLogged = (
    blockIds: readonly string[],
    context?: DayContext | null,
  ): Promise<MergeAroundLogged | null> =>
    edit(context, (date, accountUuid) =>
      pageBridge().mergeWorkBlocksAroundLogged?.([...blockIds], date, accountUuid),
    );

  const unmergeSuggestion = (id: string, context?: DayContext | null): Promise<Unmerge | null> =>
    edit(context, (date, accountUuid) => pageBridge().unmergeSuggestion?.(id, date, accountUuid));

  /** Answers the ids that changed. */
  async function setSuggestionsHidden(
    ids: readonly string[],
    hidden: boolean,
    context?: DayContext | null,
  ): Promise<string[]> {
    if (!ids.length) return [];
    const changed = await edit(context, (date, accountUuid) =>
      pageBridge().setSuggestionsHidden?.([...ids], hidden, date, accountUuid),
    );
    return changed ?? [];
  }

  // The edits of calendar entries belong to an account alone, and the day needs no reload for them.
  const accountOf = async (accountUuid?: string | null): Promise<string | null> =>
    accountUuid ?? (await currentAccountUuid());

  async function getCalendarEventStates(): Promise<CalendarEventState[]> {
    const load = pageBridge().getCalendarEventStates;
    return (load && (await load(await currentAccountUuid()))) ?? [];
  }

  async function updateCalendarEvent(
    id: string,
    updates: CalendarEventChanges,
    accountUuid?: string | null,
  ): Promise<void> {
    const account = await accountOf(accountUuid);
    await pageBridge().updateCalendarEvent?.(id, account, toPlain(updates));
  }

  async function discardCalendarEvent(id: string, accountUuid?: string | null): Promise<void> {
    await pageBridge().discardCalendarEvent?.(id, await accountOf(accountUuid));
  }

  async function restoreCalendarEvent(id: string, accountUuid?: string | null): Promise<void> {
    await pageBridge().restoreCalendarEvent?.(id, await accountOf(accountUuid));
  }

  return {
    isTracking,
    isPaused,
    pausedUntil,
    currentApp,
    needsScreenRecordingPermission,
    loadStatus,
    updateStatus,
    pause,
    resume,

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

    daysToReview,
    daysToReviewLoading,
    loadDaysToReview,

    acceptSuggestion,
    linkSuggestion,
    revertLoggedSuggestion,
    discardSuggestion,
    restoreSuggestion,
    updateSuggestion,
    splitSuggestion,
    splitWorkBlock,
    mergeWorkBlocks,
    mergeWorkBlocksAroundLogged,
    unmergeSuggestion,
    setSuggestionsHidden,

    getCalendarEventStates,
    updateCalendarEvent,
    discardCalendarEvent,
    restoreCalendarEvent,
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
