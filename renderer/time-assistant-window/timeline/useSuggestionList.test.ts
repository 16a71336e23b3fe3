import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { expect, it } from 'vitest';
import { shallowRef } from 'vue';
import type { CalendarEdits, CalendarEntry } from '../calendar/records';
import { withCalendarEdits } from '../store/calendar-edits';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import { dayTotals } from './suggestions/day-totals';
import { useSuggestionList } from './useSuggestionList';

const DAY = '2027-01-05';
const at = (time: string): number => new Date(`${DAY}T${time}`).getTime();
const HOUR = 3_600_000;

const suggestion = (changes: Partial<SuggestedLog>) =>
  ({
    id: 's',
    status: 'pending',
    projectId: null,
    timeLogId: null,
    startTime: at('09:00'),
    duration: HOUR,
    ...changes,
  }) as SuggestedLog;
const meeting = (changes: Partial<CalendarEntry> = {}) =>
  ({
    id: 'e',
    allDay: false,
    timelog: null,
    startTime: at('11:00'),
    duration: HOUR,
    ...changes,
  }) as CalendarEntry;
const rule = { source: 'rule', projectId: '5', projectName: 'Team', taskId: null } as ProjectGuess;

interface Day {
  suggestions?: SuggestedLog[];
  events?: CalendarEntry[];
  edits?: CalendarEdits;
  guess?: ProjectGuess;
  now?: () => number;
}

function listOf({ suggestions = [], events = [], edits, guess, now }: Day) {
  const states = new Map(edits && [['e', edits]]);
  return useSuggestionList({
    suggestions: () => suggestions,
    calendarEvents: () => events,
    selectedDate: () => DAY,
    isToday: () => now !== undefined,
    now: now ?? (() => 0),
    edits: {
      calendarEventEdits: shallowRef(states),
      getCalendarEventWithEdits: (entry) => withCalendarEdits(entry, states.get(entry.id)),
    } as Partial<CalendarEventEdits> as CalendarEventEdits,
    guessFor: () => guess ?? null,
    ruleGuessFor: () => guess ?? null,
  });
}

it.each<[string, Day, string, number]>([
  ['a new one', { suggestions: [suggestion({})] }, 'pending', 0],
  ['with a project', { suggestions: [suggestion({ projectId: 7 })] }, 'accepted', 1],
  ['edited', { suggestions: [suggestion({ status: 'edited' })] }, 'accepted', 1],
  [
    'logged elsewhere',
    { suggestions: [suggestion({ status: 'accepted', timeLogId: 9 })] },
    'logged',
    0,
  ],
  [
    'hidden after its log',
    { suggestions: [suggestion({ status: 'discarded', timeLogId: 9 })] },
    'discarded',
    0,
  ],
  ['matched by a rule', { suggestions: [suggestion({})], guess: rule }, 'accepted', 1],
  [
    'guessed from a tab',
    { suggestions: [suggestion({})], guess: { ...rule, source: 'tab' } },
    'pending',
    0,
  ],
  [
    'left over from earlier, with a rule',
    { suggestions: [suggestion({ surfacedOrphan: true })], guess: rule },
    'pending',
    0,
  ],
  ['a meeting', { events: [meeting()] }, 'pending', 0],
  ['a meeting with a task', { events: [meeting()], edits: { taskId: 3 } }, 'accepted', 1],
  ['a meeting matched by a rule', { events: [meeting()], guess: rule }, 'accepted', 1],
  [
    'a hidden meeting with a rule',
    { events: [meeting()], edits: { status: 'discarded' }, guess: rule },
    'discarded',
    0,
  ],
  [
    'a logged meeting',
    { events: [meeting({ timelog: { id: 1 } as CalendarEntry['timelog'] })] },
    'logged',
    0,
  ],
])('lists %s', (_, day, status, readyCount) => {
  const { groups, readyItems } = listOf(day);
  expect(groups.value.map((group) => group.status)).toEqual([status]);
  expect(readyItems.value).toHaveLength(readyCount);
});

it('fills in the project of a rule where it is going to be logged', () => {
  const { readyItems } = listOf({
    suggestions: [suggestion({})],
    events: [meeting()],
    guess: rule,
  });
  const filled = { projectId: '5', projectName: 'Team', _fromRule: true };
  expect(readyItems.value).toMatchObject([filled, { ...filled, _isCalendarEvent: true }]);
});

it('lists today’s meetings once they have begun, but logs those that were chosen before', () => {
  const now = shallowRef(at('10:59'));
  const later = listOf({ events: [meeting()], now: () => now.value });
  const chosen = listOf({ events: [meeting()], edits: { projectId: 7 }, now: () => now.value });
  expect([later.items.value.length, later.hasAny.value]).toEqual([0, true]);
  expect(chosen.readyItems.value).toHaveLength(1);
  const before = later.items.value;
  now.value += 30_000;
  expect(later.items.value).toBe(before);
  now.value += 30_000;
  expect(later.items.value).toHaveLength(1);
});

it.each([
  ['logged and ready', 4, 1, [25, 25]],
  ['more than was tracked', 1, 5, [100, 100]],
  ['nothing tracked', 0, 5, [0, 0]],
])('adds up a day with %s', (_, tracked, logged, percents) => {
  const { items } = listOf({
    suggestions: [suggestion({ projectId: 7 }), suggestion({ id: 't' })],
  });
  const totals = dayTotals(items.value, [{ minutes: logged * 60 }], tracked * HOUR);
  expect([totals.loggedPercent, totals.readyPercent]).toEqual(percents);
  expect(totals).toMatchObject({ ready: HOUR, pending: HOUR, pendingCount: 1 });
});
