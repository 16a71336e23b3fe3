import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { CalendarEventChanges } from '@common/time-assistant/records/edits';
import type { LogTarget } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { createLatestOnly } from '@shared/page/latest-only';
import { shallowRef, watch, type ShallowRef } from 'vue';
import type { CalendarEdits, CalendarEntry, EditedCalendarEntry } from '../calendar/records';
import { withCalendarEdits } from './calendar-edits';
import { useTimeAssistantStore } from './time-assistant-store';

const NO_TARGET: LogTarget = { projectId: null, projectName: null, taskId: null, taskName: null };

const statusFrom = ({ projectId }: CalendarEdits) => (isIdSet(projectId) ? 'accepted' : 'pending');

/**
 * What the person changed about calendar entries, by the entry's id. The engine keeps it but for the
 * time log that an entry became, which the service reports later. `entries` are those that the service
 * lists.
 */
export function useCalendarEventEdits(entries: () => readonly CalendarEntry[] = () => []) {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const calendarEventEdits = shallowRef<ReadonlyMap<string, CalendarEdits>>(new Map());
  const loads = createLatestOnly();
  let editCount = 0;

  async function loadCalendarEventStates(): Promise<void> {
    const isLatest = loads.start();
    const editsBefore = editCount;
    const states = await store.getCalendarEventStates();
    if (!isLatest()) return;
    // The answer may be older than what was changed while it came.
    if (editCount !== editsBefore) return loadCalendarEventStates();
    calendarEventEdits.value = new Map(states.map((state) => [state.id, state]));
  }

  /** Never fails. */
  const reload = (): Promise<void> =>
    loadCalendarEventStates().catch((error: unknown) => {
      console.error('Failed to load the edits of calendar entries:', error);
    });

  function change(id: string, changes: CalendarEdits): void {
    const edits = new Map(calendarEventEdits.value);
    calendarEventEdits.value = edits.set(id, { ...edits.get(id), ...changes });
  }

  /** Stores an edit, then shows it; by then the page may be on another account. */
  async function edit(
    save: (accountUuid: string | null) => Promise<void>,
    show: () => void,
    accountUuid = accounts.currentAccount?.uuid ?? null,
  ): Promise<void> {
    await save(accountUuid);
    editCount += 1;
    if (accountUuid === (accounts.currentAccount?.uuid ?? null)) show();
  }

  /** A dialog says whose entry it was opened on. */
  const updateCalendarEventEdits = (
    id: string,
    updates: CalendarEventChanges,
    owner?: string | null,
  ): Promise<void> =>
    edit(
      (accountUuid) => store.updateCalendarEvent(id, updates, accountUuid),
      () => change(id, { ...updates, status: statusFrom(updates) }),
      owner ?? undefined,
    );

  const discardCalendarEvent = (id: string, owner?: string | null): Promise<void> =>
    edit(
      (accountUuid) => store.discardCalendarEvent(id, accountUuid),
      () => change(id, { status: 'discarded' }),
      owner ?? undefined,
    );

  const restoreCalendarEvent = (id: string, owner?: string | null): Promise<void> =>
    edit(
      (accountUuid) => store.restoreCalendarEvent(id, accountUuid),
      () => change(id, { status: 'pending', ...NO_TARGET }),
      owner ?? undefined,
    );

  /** In this page alone, until the service reports the time log. */
  function markCalendarEventLogged(
    id: string,
    { timeLogId, ...target }: Partial<LogTarget> & { timeLogId: ServiceId | null },
  ): void {
    const { projectId, projectName = null, taskId, taskName = null } = target;
    change(id, {
      ...(isIdSet(projectId) && { projectId, projectName }),
      ...(isIdSet(taskId) && { taskId, taskName }),
      timeLogId,
      status: 'logged',
    });
  }

  function offerAgain(id: string, { projectId, taskId }: CalendarEdits): void {
    const hasTarget = isIdSet(projectId) || isIdSet(taskId);
    change(id, { timeLogId: null, status: hasTarget ? 'accepted' : 'pending' });
  }

  function forgetCalendarEventLog(timeLogId: ServiceId | null | undefined): void {
    for (const [id, edits] of calendarEventEdits.value) {
      if (isSameId(edits.timeLogId, timeLogId)) offerAgain(id, edits);
    }
  }

  /** By their ids. */
  const listedLogs = new Set<string>();

  // A time log can be deleted elsewhere. One that the service never listed may only be late.
  watch(entries, (listed) => {
    for (const { id, timelog } of listed) {
      const edits = calendarEventEdits.value.get(id);
      // What this page remembers of one doesn't say when it was.
      if (timelog?.timeLogged) listedLogs.add(String(timelog.id));
      else if (!timelog && edits && listedLogs.has(String(edits.timeLogId))) offerAgain(id, edits);
    }
  });

  const getCalendarEventWithEdits = (entry: CalendarEntry): EditedCalendarEntry =>
    withCalendarEdits(entry, calendarEventEdits.value.get(entry.id));

  watch(
    () => accounts.currentAccount?.uuid,
    () => {
      calendarEventEdits.value = new Map();
      void reload();
    },
    { immediate: true },
  );

  return {
    calendarEventEdits: calendarEventEdits as Readonly<
      ShallowRef<ReadonlyMap<string, CalendarEdits>>
    >,
    loadCalendarEventStates,
    reload,
    getCalendarEventWithEdits,
    updateCalendarEventEdits,
    discardCalendarEvent,
    restoreCalendarEvent,
    markCalendarEventLogged,
    forgetCalendarEventLog,
  };
}

export type CalendarEventEdits = ReturnType<typeof useCalendarEventEdits>;
