import { isLogged } from '@common/time-assistant/logged';
import { useAlert } from '@shared/page/useAlert';
import type { SelectedSuggestion, SuggestionId } from '../cards/suggestions/records';
import { recordOf } from '../shared/day-item';
import { orTell } from '../shared/or-tell';
import type { SuggestedLogItem } from '../shared/records';
import { useSentLogs } from '../shared/useSentLogs';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { SuggestionList, SuggestionListItem } from '../timeline/useSuggestionList';
import type { TimelineEvents } from '../window/records';
import type { TimelineDialogs } from './useTimelineDialogs';

/** What the cards of the Suggestions panel ask for, as they send it. */
export interface SuggestionActions {
  select(item: SelectedSuggestion): void;
  log(item: SuggestedLogItem): void;
  edit(item: SuggestionId): void;
  pickProject(item: SuggestionId): void;
  update(changes: SuggestionId & { description: string }): void;
  hide(item: SuggestionId): Promise<void>;
  restore(item: SuggestionId): Promise<void>;
  unmerge(item: SuggestionId): Promise<void>;
  logAll(): void;
}

interface SuggestionActionInputs {
  list: SuggestionList;
  edits: CalendarEventEdits;
  dialogs: TimelineDialogs;
  select: SuggestionActions['select'];
  updateLog: (...update: TimelineEvents['update-log']) => void;
  discardSuggestion: (id: string) => void;
  restoreSuggestion: (id: string) => void;
}

export function useSuggestionActions(inputs: SuggestionActionInputs): SuggestionActions {
  const { list, edits, dialogs } = inputs;
  const store = useTimeAssistantStore();
  const logs = useSentLogs();
  const { showError } = useAlert();

  const itemOf = ({ id }: SuggestionId): SuggestionListItem | undefined =>
    list.items.value.find((item) => recordOf(item).id === id);

  return {
    select: inputs.select,
    log: (item) => dialogs.open('logTime', item),
    edit(card) {
      const item = itemOf(card);
      if (item) dialogs.open('editItem', item);
    },
    pickProject(card) {
      const item = itemOf(card);
      if (!item || isLogged(recordOf(item))) return;
      dialogs.open('pickProject', item);
    },
    update: ({ id, description }) => inputs.updateLog({ id, changes: { description } }),
    async hide(card) {
      if (itemOf(card)?.type !== 'calendar') return inputs.discardSuggestion(card.id);
      const hidden = edits.discardCalendarEvent(card.id);
      await orTell(
        hidden,
        '[TimelineView] hide calendar event failed',
        "Couldn't hide this suggestion.",
      );
    },
    async restore(card) {
      if (itemOf(card)?.type !== 'calendar') return inputs.restoreSuggestion(card.id);
      const restored = edits.restoreCalendarEvent(card.id);
      await orTell(
        restored,
        '[TimelineView] restore calendar event failed',
        "Couldn't restore this suggestion.",
      );
    },
    async unmerge(card) {
      const title = "Couldn't split it back up";
      const item = itemOf(card);
      const onItsWay = logs.logOnItsWay(item ? recordOf(item) : null, store.shownDay);
      if (onItsWay) return void (await showError(logs.textOf(onItsWay), title));
      try {
        await store.unmergeSuggestion(card.id);
      } catch (error) {
        console.error('[TimelineView] unmerge failed', error);
        await showError("This suggestion couldn't be split back up.", title);
      }
    },
    logAll() {
      if (list.readyItems.value.length) dialogs.open('logAllReady', list.readyItems.value);
    },
  };
}
