import { isIdSet } from '@common/service/ids';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { LogTarget, SuggestedLog } from '@common/time-assistant/records/suggestions';
import { tsToLocalDateStr } from '@common/time/local-day';
import { computed, type ComputedRef } from 'vue';
import type { CalendarEntry, ItemStatus, ListedCalendarEntry } from '../calendar/records';
import type { CalendarItem, ReadyItem, SuggestionItem } from '../dialogs/log/records';
import { keepEqualRecords } from '../store/keep-equal';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import { calendarEventStatus, suggestionStatus } from './item-status';

const CARD_PX = 148;
/** What is logged is a mere receipt. */
const RECEIPT_PX = 48;
const STATUSES: readonly ItemStatus[] = ['pending', 'accepted', 'logged', 'discarded'];

interface ListItem {
  key: string;
  status: ItemStatus;
  startTime: number;
  /** Of its card, in pixels. */
  height: number;
}

export interface LogListItem extends ListItem {
  type: 'log';
  log: SuggestedLog;
}

export interface CalendarListItem extends ListItem {
  type: 'calendar';
  event: ListedCalendarEntry;
}

export type SuggestionListItem = LogListItem | CalendarListItem;

export interface SuggestionGroup {
  status: ItemStatus;
  items: readonly SuggestionListItem[];
}

interface SuggestionListInputs {
  suggestions: () => readonly SuggestedLog[];
  calendarEvents: () => readonly CalendarEntry[];
  selectedDate: () => string;
  isToday: () => boolean;
  /** In steps: a meeting joins the list once it has begun. */
  now: () => number;
  edits: CalendarEventEdits;
  guessFor: (suggestion: SuggestedLog) => ProjectGuess | null;
  ruleGuessFor: (entry: CalendarEntry) => ProjectGuess | null;
}

export interface SuggestionList {
  /** Suggestions and calendar events by their start. */
  items: ComputedRef<readonly SuggestionListItem[]>;
  /** Only those that hold items, in their order on the screen. */
  groups: ComputedRef<readonly SuggestionGroup[]>;
  /** What "Log all ready" would log. */
  readyItems: ComputedRef<readonly ReadyItem[]>;
  /** Whether the day has anything to list, now or later. */
  hasAny: ComputedRef<boolean>;
}

/** What the Suggestions panel lists, and how far each item has come. */
export function useSuggestionList(inputs: SuggestionListInputs): SuggestionList {
  const { suggestions, calendarEvents, selectedDate, isToday, now, edits } = inputs;

  /** The project of one of the person's rules, for a suggestion that has none. */
  function ruleFillOf(suggestion: SuggestedLog): ProjectGuess | null {
    if (suggestion.surfacedOrphan || suggestionStatus(suggestion) !== 'pending') return null;
    const guess = inputs.guessFor(suggestion);
    return guess?.source === 'rule' && isIdSet(guess.projectId) ? guess : null;
  }

  const eventsOfDay = computed(() =>
    calendarEvents().filter(
      ({ allDay, startTime }) =>
        !allDay && startTime && (!selectedDate() || tsToLocalDateStr(startTime) === selectedDate()),
    ),
  );
  /** The same list until one more begins, or every tick would draw all of it again. */
  const begunEvents = computed<CalendarEntry[]>((before = []) => {
    const begun = isToday()
      ? eventsOfDay.value.filter(({ startTime }) => startTime <= now())
      : eventsOfDay.value;
    return keepEqualRecords(before, begun, Object.is);
  });

  /** With what the person changed, or else a rule fills in. */
  function listedEvent(event: CalendarEntry): ListedCalendarEntry {
    const edited = edits.getCalendarEventWithEdits(event);
    const status = calendarEventStatus(event, edits.calendarEventEdits.value.get(event.id));
    const guess = status === 'pending' ? inputs.ruleGuessFor(event) : null;
    if (!guess || !isIdSet(guess.projectId)) return { ...edited, status };
    return { ...edited, ...targetOf(guess), _fromRule: true, status: 'accepted' };
  }

  const listedEvents = computed<ListedCalendarEntry[]>((before = []) =>
    keepEqualRecords(before, begunEvents.value.map(listedEvent)),
  );

  const logItems = computed(() =>
    suggestions().map((log): LogListItem => {
      const status = ruleFillOf(log) ? 'accepted' : suggestionStatus(log);
      return { type: 'log', key: `log-${log.id}`, log, ...listedAs(status, log.startTime) };
    }),
  );
  const items = computed<readonly SuggestionListItem[]>(() =>
    [
      ...logItems.value,
      ...listedEvents.value.map((event): CalendarListItem => {
        const listed = listedAs(event.status, event.startTime);
        return { type: 'calendar', key: `calendar-${event.id}`, event, ...listed };
      }),
    ].sort((one, other) => one.startTime - other.startTime),
  );

  const readySuggestions = computed(() =>
    suggestions().flatMap((log): SuggestionItem[] => {
      const guess = ruleFillOf(log);
      if (guess) return [{ ...log, ...targetOf(guess), _fromRule: true }];
      const isOpenOrphan = log.surfacedOrphan && log.status === 'pending';
      return suggestionStatus(log) === 'accepted' && !isOpenOrphan ? [log] : [];
    }),
  );
  /** Also those of the days beside it, and those that begin later: the person has chosen them. */
  const readyEvents = computed(() => {
    const begun = new Set(listedEvents.value.map(({ id }) => id));
    return calendarEvents()
      .filter(({ timelog, allDay, startTime }) => !timelog && !allDay && startTime)
      .map(listedEvent)
      .filter(({ status, _fromRule, id }) => status === 'accepted' && (!_fromRule || begun.has(id)))
      .map((event): CalendarItem => ({
        ...event,
        billable: edits.calendarEventEdits.value.get(event.id)?.billable ?? null,
        _isCalendarEvent: true,
      }));
  });

  return {
    items,
    groups: computed(() =>
      STATUSES.map((status) => ({
        status,
        items: items.value.filter((item) => item.status === status),
      })).filter((group) => group.items.length),
    ),
    readyItems: computed(() =>
      [...readySuggestions.value, ...readyEvents.value].sort(
        (one, other) => (one.startTime || 0) - (other.startTime || 0),
      ),
    ),
    hasAny: computed(() => suggestions().length + eventsOfDay.value.length > 0),
  };
}

const listedAs = (status: ItemStatus, startTime: number) => ({
  status,
  startTime,
  height: status === 'logged' ? RECEIPT_PX : CARD_PX,
});

const targetOf = (guess: ProjectGuess): LogTarget => ({
  projectId: guess.projectId,
  projectName: guess.projectName ?? null,
  taskId: guess.taskId,
  taskName: (guess.taskId && guess.taskName) ?? null,
});
