import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import { beforeEach, expect, it, vi } from 'vitest';
import { withCalendarEdits } from '../store/calendar-edits';
import { calendarEntryAsSuggestion } from './entry-as-suggestion';
import { calendarItemMinutes } from './entry-timing';
import { calendarLogAction, logTargetLabel } from './log-action';
import type { CalendarEdits, CalendarEntry, CalendarLogAction, TimeBlockInfo } from './records';

beforeEach(() => void vi.stubEnv('TZ', 'Europe/Berlin'));

const MINUTE = 60_000;
const START = Date.parse('2026-03-10T09:05:00Z');

const lasting = (minutes: number): Partial<CalendarEntry> => ({
  endTime: START + minutes * MINUTE,
  duration: minutes * MINUTE,
});

const event = (fields: Partial<CalendarEntry> = {}): CalendarEntry => ({
  id: 'e1',
  title: 'Budget talk',
  description: '',
  startTime: START,
  allDay: false,
  inAllDayStrip: false,
  status: 'confirmed',
  type: 'default',
  calendarType: 'google',
  calendarId: 4,
  isTimeBlock: false,
  timeBlock: null,
  guests: [],
  organizer: null,
  timelog: null,
  rawEvent: {},
  endTime: START + 52 * MINUTE,
  duration: 52 * MINUTE,
  ...fields,
});

const work = { projectId: 7, projectName: 'Design', taskId: null, taskName: '', logBlock: null };
const block = (fields: Partial<CalendarEntry> = {}, of: Partial<TimeBlockInfo> = {}) =>
  event({
    isTimeBlock: true,
    calendarType: 'blocked_time',
    timeBlock: { ...work, isBillable: true, timelog: null, ...of } as TimeBlockInfo,
    ...lasting(90),
    ...fields,
  });

const rule = (fields: Partial<ProjectGuess> = {}): ProjectGuess => ({
  source: 'rule',
  projectId: '7',
  projectName: 'Design',
  taskId: '8',
  taskName: 'Draw',
  ruleName: 'Talks',
  reason: 'during “talk”',
  ...fields,
});

/** What the control says, and how. */
const said = (action: CalendarLogAction): string => {
  if (action.kind === 'unavailable') return `unavailable: ${action.reason}`;
  return 'label' in action ? `${action.kind}: ${action.label}` : action.kind;
};

const quarters = ({ duration = 0 }) => Math.ceil(duration / MINUTE / 15) * 15;
const timelog = { id: 5 } as CalendarEntry['timelog'];

it.each<[string, CalendarEntry, ProjectGuess | null]>([
  ['direct: Log 1h 30m to Design', block(), null],
  ['direct: Log 1h 30m to Design › Draw', block(), rule()],
  ['direct: Log 1h 30m to Design', block(), rule({ projectId: '9' })],
  ['direct: Log 1h 30m to Design', block({ rawEvent: { recurringEventId: 'weekly' } }), rule()],
  ['direct: Log 1h 30m to Design › Sew', block({}, { taskId: 3, taskName: 'Sew' }), rule()],
  ['logged', block({ timelog, isDayApproved: true, disabled: true }), null],
  ['logged', block({}, { timelog: { id: 5 } }), null],
  ['unavailable: Cannot log time on an approved day', block({ isDayApproved: true }), null],
  [
    'unavailable: Closed',
    block({}, { logBlock: 'project-inactive', logBlockReason: 'Closed' }),
    null,
  ],
  ['unavailable: ', block({ timeBlock: null }), null],
  ['unavailable: ', block({ calendarId: null }), null],
])('%s, for a time block', (expected, entry, ruleGuess) => {
  const action = calendarLogAction(entry, null, { roundMinutes: quarters, ruleGuess });
  expect(said(action)).toBe(expected);
});

const own = { rawEvent: { project: { id: 2, name: 'Site' }, task: { id: 3, content: 'Copy' } } };
const chosen: CalendarEdits = { projectId: '6', projectName: 'Chosen' };

it.each<[string, CalendarEntry, CalendarEdits | null, ProjectGuess | null]>([
  ['dialog: Log time…', event(), null, null],
  ['direct: Log 1h to Site › Copy', event(own), null, null],
  ['direct: Log 1h to Design › Draw', event(own), null, rule()],
  ['direct: Log 1h to Chosen', event(own), chosen, rule()],
  ['direct: Log 1h to Site › Copy', event(own), { status: 'discarded' }, rule()],
  ['direct: Log 15m to Chosen', event(), { ...chosen, editedDuration: 5 * MINUTE }, null],
  ['direct: Log 8h to Chosen', event({ allDay: true, inAllDayStrip: true }), chosen, null],
  ['dialog: Log time…', event({ calendarId: null }), chosen, null],
  ['logged', event({ timelog }), null, null],
  ['logged', event(), { timeLogId: 5 }, null],
  ['unavailable: ', event({ startTime: NaN }), chosen, null],
])('%s, for an event', (expected, entry, edits, ruleGuess) => {
  const action = calendarLogAction(entry, edits, { roundMinutes: quarters, ruleGuess });
  expect(said(action)).toBe(expected);
});

it('gives every event a minute', () => {
  const short = event({ duration: 20_000, endTime: START + 20_000 });
  expect(calendarLogAction(short, chosen)).toMatchObject({ minutes: 1 });
});

it('names a target by what is known of it', () => {
  const named = { projectId: 1, projectName: '', taskId: 2, taskName: '', billable: null };
  expect([named, { ...named, taskId: null }, null].map(logTargetLabel)).toEqual([
    'its task',
    'its project',
    '',
  ]);
});

it('moves an event to the start that somebody gave it, until the event itself is moved', () => {
  const edits = { startTime: START + 15 * MINUTE, originalStartTime: START };
  const spanOf = (entry: CalendarEntry) => {
    const logged = calendarEntryAsSuggestion(entry, edits, null);
    const { startTime, endTime } = withCalendarEdits(entry, edits);
    expect([logged.startTime, logged.endTime]).toEqual([startTime, endTime]);
    return [startTime, endTime].map((time) => (time - START) / MINUTE);
  };
  expect(spanOf(event())).toEqual([15, 67]);
  const moved = { startTime: START + 60 * MINUTE, endTime: START + 112 * MINUTE };
  expect(spanOf(event(moved))).toEqual([60, 112]);
});

it('hands the log dialog an entry with what the person, else a rule, says of it', () => {
  const edits = { description: ' Figures', editedDuration: 30 * MINUTE };
  expect(calendarEntryAsSuggestion(event(own), edits, rule())).toMatchObject({
    description: ' Figures',
    startTime: START,
    endTime: START + 30 * MINUTE,
    duration: 30 * MINUTE,
    projectId: '7',
    taskName: 'Draw',
    guessInfo: { confidenceLabel: 'Your rule: Talks', reason: 'during “talk”' },
  });
  const item = calendarEntryAsSuggestion(event(own), { ...edits, ...chosen }, rule());
  expect([item.projectName, item.taskId, item.guessInfo]).toEqual(['Chosen', null, undefined]);
  expect(calendarEntryAsSuggestion(event(own), null, null).projectId).toBeNull();
});

it('logs whole days as one working day, on the first of them', () => {
  const days = { start: { date: '2026-03-10' }, end: { date: '2026-03-13' } };
  const item = calendarEntryAsSuggestion(
    event({ allDay: true, inAllDayStrip: true, rawEvent: days }),
    { editedDuration: MINUTE },
    null,
  );
  expect(new Date(item.startTime).toISOString()).toBe('2026-03-10T08:00:00.000Z');
  expect(calendarItemMinutes(item, quarters)).toBe(480);
});
