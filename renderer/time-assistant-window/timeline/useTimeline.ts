import { isSameId, type ServiceId } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { useNow } from '@shared/kit/dates/useNow';
import { computed, watch } from 'vue';
import { useTimelogDrag } from '../drag/useTimelogDrag';
import { useBlockSelection } from '../interactions/useBlockSelection';
import { useCalendarRuleGuesses } from '../interactions/useCalendarRuleGuesses';
import { useClearPending } from '../interactions/useClearPending';
import { useEntryLogging } from '../interactions/useEntryLogging';
import { useJumps } from '../interactions/useJumps';
import { useRangeDrawing } from '../interactions/useRangeDrawing';
import { useSuggestionActions } from '../interactions/useSuggestionActions';
import { useSuggestionGuesses } from '../interactions/useSuggestionGuesses';
import { useTimeBlocks } from '../interactions/useTimeBlocks';
import { useTimelineDialogs } from '../interactions/useTimelineDialogs';
import { drawnRange } from '../shared/drawn-range';
import { keepEqualRecords } from '../store/keep-equal';
import { useCalendarEventEdits } from '../store/useCalendarEventEdits';
import type { DrawnTimelog, TimelineEvents, TimelineInputs } from '../window/records';
import { summariseApps } from './canvas/app-summary';
import { placeBesideEachOther } from './canvas/beside-each-other';
import { drawnTimelogs } from './canvas/drawn-timelogs';
import { useActivitySegments } from './canvas/useActivitySegments';
import { useAllDay } from './canvas/useAllDay';
import { useTimelineColumns } from './canvas/useTimelineColumns';
import { useHoverLinks } from './useHoverLinks';
import { useSuggestionList } from './useSuggestionList';
import { useTimelineGeometry } from './useTimelineGeometry';
import { useTimelineScroll } from './useTimelineScroll';

const GUTTER_PX = 100;
const TICK_MS = 30_000;

export type TellWindow = <Name extends keyof TimelineEvents>(
  name: Name,
  ...payload: TimelineEvents[Name]
) => void;

interface TimelineOptions {
  tell: TellWindow;
  /** In the Suggestions panel; false when the item has no card. */
  showCard: (itemId: string) => Promise<boolean>;
}

/** Joins what the parts of the timeline share. Each of them has its own subject and file. */
export function useTimeline(day: Readonly<TimelineInputs>, { tell, showCard }: TimelineOptions) {
  const accounts = useAccountStore();
  const edits = useCalendarEventEdits(() => day.calendarEvents);
  const dialogs = useTimelineDialogs();
  const { now } = useNow(() => (day.isToday ? TICK_MS : 0));
  const selectedDate = () => day.selectedDate;
  const suggestions = () => day.suggestedLogs;

  /** Everything that the Calendar column shows. */
  const entries = computed(() => [...day.calendarEvents, ...timeBlocks.shownBlocks.value]);
  const geometry = useTimelineGeometry({
    selectedDate,
    workBlocks: () => day.workBlocks,
    calendarEvents: () => entries.value,
  });

  function onTimelogDeleted({ id, uncertain }: { id: ServiceId; uncertain?: boolean }): void {
    if (!uncertain) edits.forgetCalendarEventLog(id);
    tell('timelog-updated', { id, deleted: true, uncertain });
  }

  const dragOptions = {
    getDayStartTs: () => geometry.dayBounds.value.dayStartTs,
    getAccount: () => accounts.currentAccount,
  };
  const timeBlocks = useTimeBlocks({
    ...dragOptions,
    timeBlocks: () => day.timeBlocks,
    askedAt: () => day.timeBlocksAskedAt,
    onChanged: (update) => tell('time-block-changed', update),
    onTimelogDeleted,
  });
  const timelogDrag = useTimelogDrag({
    ...dragOptions,
    onUpdated: (update) => tell('timelog-updated', update),
  });
  watch(() => day.timelogsAskedAt, timelogDrag.settle);

  const { ruleGuessFor } = useCalendarRuleGuesses(() => [...day.calendarEvents, ...day.timeBlocks]);
  const calendarEvents = () => day.calendarEvents;
  const { guessFor } = useSuggestionGuesses({ suggestions, calendarEvents, edits, ruleGuessFor });
  const list = useSuggestionList({
    suggestions,
    calendarEvents,
    selectedDate,
    isToday: () => day.isToday,
    now: () => now.value,
    edits,
    guessFor,
    ruleGuessFor,
  });
  watch(
    () => list.readyItems.value.length,
    (count) => tell('ready-count-changed', count),
    { immediate: true },
  );

  const entryLogging = useEntryLogging({
    entries: () => entries.value,
    edits,
    timeBlocks,
    ruleGuessFor,
    openLogDialog: (item) => dialogs.open('logTime', item),
    onLogged: (entry) => tell('calendar-entry-logged', entry),
    onUncertain: (update) => tell('time-block-changed', update),
  });

  const selection = useBlockSelection(() => day.workBlocks);
  /** The columns stay as they are while the next day is on its way. */
  const measuredSessions = computed<TimelineInputs['sessions']>((before) =>
    day.loading && before ? before : day.sessions,
  );
  const columns = useTimelineColumns({
    sessions: () => measuredSessions.value,
    gutterWidth: GUTTER_PX,
  });
  const scroll = useTimelineScroll({
    geometry,
    workBlocks: () => day.workBlocks,
    selectedDate,
    isToday: () => day.isToday,
    loading: () => day.loading,
    appsColumn: () => ({ left: columns.appsLeft.value, width: columns.appsWidth.value }),
  });

  const shownTimelogs = computed<DrawnTimelog[]>((before = []) =>
    keepEqualRecords(before, drawnTimelogs(day.timelogs, day.calendarEvents, timelogDrag)),
  );
  const loggedCards = computed(() => placeBesideEachOther(shownTimelogs.value, geometry.cardBox));
  const jumps = useJumps({
    suggestions,
    entries: () => entries.value,
    loggedCards: () => loggedCards.value,
    geometry,
    scroll,
    showCard,
  });

  const drawing = useRangeDrawing({
    geometry,
    canvas: scroll.canvas,
    onDrawn(column, { startTs, endTs }) {
      const isTimeBlock = column === 'calendar' && drawsTimeBlocks.value;
      if (isTimeBlock) dialogs.open('createTimeBlock', { startTs, endTs });
      else dialogs.open('logTime', drawnRange(startTs, endTs));
    },
  });
  const drawsTimeBlocks = computed(() => day.timeBlocksAvailable && columns.calendarExpanded.value);

  return {
    tell,
    edits,
    dialogs,
    now,
    entries,
    geometry,
    timeBlocks,
    timelogDrag,
    guessFor,
    list,
    entryLogging,
    columns,
    scroll,
    loggedCards,
    jumps,
    drawing,
    drawsTimeBlocks,
    apps: computed(() => summariseApps(day.sessions, day.appInfoMap)),
    /** With a row of app icons. */
    isHeadHigh: computed(() => columns.stripExpanded.value && measuredSessions.value.length > 0),
    ...useActivitySegments(() => day.sessions, geometry),
    allDay: useAllDay({
      entries: () => entries.value,
      unavailableTimes: () => day.unavailableTimes,
      timelogs: () => day.timelogs,
      selectedDate,
      list,
    }),
    selection,
    links: useHoverLinks({ suggestions, calendarEvents }),
    clearing: useClearPending({ list, edits }),
    actions: useSuggestionActions({
      list,
      edits,
      dialogs,
      select: jumps.toTime,
      updateLog: (update) => tell('update-log', update),
      discardSuggestion: (id) => tell('discard-suggestion', id),
      restoreSuggestion: (id) => tell('restore-suggestion', id),
    }),
    onTimelogDeleted,
    /** Of the topmost work block that is selected. */
    selectionTop: computed(() =>
      Math.min(...selection.selectedBlocks.value.map((block) => geometry.cardBox(block).top)),
    ),
    openTimelog(id: ServiceId): void {
      // With the times that it has just been dragged to.
      const timelog = shownTimelogs.value.find((one) => isSameId(one.id, id));
      if (timelog) dialogs.open('editTimelog', timelog);
    },
  };
}

export type Timeline = ReturnType<typeof useTimeline>;
