import { isSameId } from '@common/service/ids';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { UnavailableEntry } from '@common/timers/records';
import { counted } from '@common/values/counted';
import { useAccountStore } from '@shared/accounts/account-store';
import { pageBridge } from '@shared/page/page-bridge';
import { computed, type ComputedRef } from 'vue';
import { allDayEventsOn } from '../../calendar/all-day';
import type { CalendarEntry, EntryTimelog } from '../../calendar/records';
import { longDayText } from '../../shared/day-texts';
import type { Timelog } from '../../window/records';
import type { SuggestionList } from '../useSuggestionList';

/** A press too many opens no second planner. */
const PLANNER_PAUSE_MS = 1000;
const DAY = /^\d{4}-\d{2}-\d{2}$/;

interface AllDayInputs {
  entries: () => readonly CalendarEntry[];
  unavailableTimes: () => readonly UnavailableEntry[];
  timelogs: () => readonly Timelog[];
  selectedDate: () => string;
  list: SuggestionList;
}

export interface AllDayEntry {
  event: CalendarEntry;
  /** It has a card among the suggestions. */
  linked: boolean;
  clickable: boolean;
  /** Another day, when it was logged on that one. */
  loggedOnLabel: string;
}

export interface AllDay {
  entries: ComputedRef<readonly AllDayEntry[]>;
  /** With the unavailable times. */
  count: ComputedRef<number>;
  /** "2 all-day events, 1 unavailable time". */
  text: ComputedRef<string>;
  openPlanner(): void;
}

/** What has no place on the canvas, for it lasts a day or more. */
export function useAllDay(inputs: AllDayInputs): AllDay {
  const { timelogs, selectedDate, unavailableTimes, list } = inputs;
  const accounts = useAccountStore();
  let plannerOpenedAt = -Infinity;

  function loggedOnLabel(timelog: EntryTimelog | null): string {
    const logged = timelog?.timeLogged;
    if (!logged) return '';
    const date = DAY.test(logged) ? logged : tsToLocalDateStr(new Date(logged).getTime());
    return date === selectedDate() ? '' : longDayText(date);
  }

  const entries = computed(() =>
    allDayEventsOn(inputs.entries(), selectedDate()).map((event): AllDayEntry => {
      const { timelog } = event;
      const linked =
        !event.allDay &&
        list.items.value.some((item) => item.type === 'calendar' && item.event.id === event.id);
      const isLoggedHere = timelogs().some(({ id }) => isSameId(id, timelog?.id));
      return {
        event,
        linked,
        clickable: linked || isLoggedHere,
        loggedOnLabel: isLoggedHere ? '' : loggedOnLabel(timelog),
      };
    }),
  );

  return {
    entries,
    count: computed(() => entries.value.length + unavailableTimes().length),
    text: computed(() => {
      const [events, times] = [entries.value.length, unavailableTimes().length];
      return [
        events && counted(events, 'all-day event'),
        times && counted(times, 'unavailable time'),
      ]
        .filter(Boolean)
        .join(', ');
    }),
    openPlanner() {
      const { uuid } = accounts.currentAccount ?? {};
      if (!uuid || performance.now() - plannerOpenedAt < PLANNER_PAUSE_MS) return;
      plannerOpenedAt = performance.now();
      pageBridge().openWorkloadPlanner?.(uuid);
    },
  };
}
