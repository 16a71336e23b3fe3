import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { computed, ref, shallowRef, watch, type ComputedRef, type Ref } from 'vue';
import { recordOf } from '../shared/day-item';
import type { DayContext } from '../store/day-edits';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { SuggestionList, SuggestionListItem } from '../timeline/useSuggestionList';

interface ClearPendingInputs {
  list: SuggestionList;
  edits: CalendarEventEdits;
}

export interface ClearPending {
  /** How many the last clear hid; 0 when there is nothing to undo. */
  undoCount: ComputedRef<number>;
  /** How many "Clear" would hide. */
  pendingCount: ComputedRef<number>;
  isAsking: Ref<boolean>;
  isBusy: Readonly<Ref<boolean>>;
  /** `ClearPendingModal.vue` asks. */
  ask(): void;
  clear(): Promise<void>;
  undo(): Promise<void>;
}

interface ClearUndo {
  day: DayContext | null;
  logIds: readonly string[];
  eventIds: readonly string[];
  /** Those that were to be hidden too. */
  leftPending: ReadonlySet<string>;
}

const idOf = (item: SuggestionListItem): string => recordOf(item).id;

/** Hides all suggestions that the person has decided nothing about, and takes it back. */
export function useClearPending({ list, edits }: ClearPendingInputs): ClearPending {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const toasts = useToasts();
  const isAsking = ref(false);
  const isBusy = ref(false);
  const undoable = shallowRef<ClearUndo | null>(null);
  const subject = (): string => `${store.selectedDate} ${accounts.currentAccount?.uuid}`;
  const pending = computed(() => list.items.value.filter(({ status }) => status === 'pending'));

  async function hideLogs(ids: readonly string[], day: DayContext | null): Promise<string[]> {
    try {
      return await store.setSuggestionsHidden(ids, true, day);
    } catch (error) {
      console.error('[TimelineView] clear failed', error);
      return [];
    }
  }

  async function hideEvents(ids: readonly string[], day: DayContext | null): Promise<string[]> {
    const hidden: string[] = [];
    for (const id of ids) {
      try {
        await edits.discardCalendarEvent(id, day?.accountUuid);
        hidden.push(id);
      } catch (error) {
        console.error('[TimelineView] clear failed for a calendar event', error);
      }
    }
    return hidden;
  }

  async function clear(): Promise<void> {
    if (isBusy.value) return;
    isBusy.value = true;
    const day = store.shownDay;
    const cleared = subject();
    const items = pending.value;
    const idsOf = (type: SuggestionListItem['type']) =>
      items.filter((item) => item.type === type).map(idOf);
    const logIds = await hideLogs(idsOf('log'), day);
    const eventIds = await hideEvents(idsOf('calendar'), day);

    const hidden = new Set([...logIds, ...eventIds]);
    const leftPending = new Set(items.map(idOf).filter((id) => !hidden.has(id)));
    const isShown = subject() === cleared;
    undoable.value = hidden.size && isShown ? { day, logIds, eventIds, leftPending } : null;
    if (leftPending.size) toasts.error(failureText(hidden.size, items.length));
    isBusy.value = false;
    // By now it may be another day that the person is asked about.
    if (isShown) isAsking.value = false;
  }

  async function undo(): Promise<void> {
    if (isBusy.value || !undoable.value) return;
    isBusy.value = true;
    const { day, logIds, eventIds } = undoable.value;
    try {
      await store.setSuggestionsHidden(logIds, false, day);
      for (const id of eventIds) await edits.restoreCalendarEvent(id, day?.accountUuid);
      undoable.value = null;
    } catch (error) {
      console.error('[TimelineView] undo clear failed', error);
      toasts.error("Couldn't restore these suggestions. Try again.");
    }
    isBusy.value = false;
  }

  // Another day's suggestions are none of those that were asked about.
  watch(subject, () => {
    undoable.value = null;
    isAsking.value = false;
  });
  // "Clear" is there again for what has come since.
  watch([pending, isBusy], () => {
    const { value: record } = undoable;
    if (!record || isBusy.value) return;
    const known = new Set([...record.logIds, ...record.eventIds, ...record.leftPending]);
    if (pending.value.some((item) => !known.has(idOf(item)))) undoable.value = null;
  });

  return {
    undoCount: computed(() => {
      const { logIds = [], eventIds = [] } = undoable.value ?? {};
      return logIds.length + eventIds.length;
    }),
    pendingCount: computed(() => pending.value.length),
    isAsking,
    isBusy,
    ask: () => void (isAsking.value = true),
    clear,
    undo,
  };
}

const failureText = (hidden: number, all: number): string =>
  hidden === 0
    ? "Couldn't hide these suggestions. Try again."
    : `Hid ${hidden} of ${all} suggestions; the rest couldn't be hidden.`;
