// @vitest-environment node
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { MinutesRule } from '../../../calendar/entry-timing';
import { useCalendarEvents } from '../../../calendar/useCalendarEvents';
import { at } from '../../../drag/testing';
import type { ReadyItem } from '../records';
import { bulkLogRowOf, outcomeText } from './bulk-log-row';
import { useBulkLog } from './useBulkLog';

const POSTS = { path: '*/time_entries.json' };
const onDone = vi.fn();
let page: PageOnSite;
let tasks: Record<string, number>;
let scope = effectScope();

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: vi.fn() });
  vi.stubGlobal('addEventListener', vi.fn());
  vi.stubGlobal('removeEventListener', vi.fn());
});
beforeEach(async () => {
  vi.clearAllMocks();
  await page.begin();
  const all = await page.control.records(ACME, 'tasks');
  tasks = Object.fromEntries(all.map(({ name, id }) => [name, id]));
  scope.stop();
  scope = effectScope();
});
afterAll(() => page.stop());

/** An hour each, one after the other. */
const itemOn = (task: string, hour: number, more: Partial<SuggestedLog> = {}): ReadyItem => ({
  ...({} as SuggestedLog),
  id: task,
  description: 'Bulk',
  startTime: at(hour),
  endTime: at(hour + 1),
  duration: 3_600_000,
  taskId: tasks[task] ?? null,
  ...more,
});

async function open(...items: ReadyItem[]) {
  const dialog = scope.run(() => useBulkLog(items, onDone));
  if (!dialog) throw new Error('The dialog did not open');
  return dialog;
}

async function logged(): Promise<TimeLog[]> {
  const logs = await page.control.records(ACME, 'timeLogs');
  return logs.filter(({ description }) => description === 'Bulk');
}

it('leaves out what is logged already, and what takes no time, unless somebody insists', async () => {
  const first = itemOn('Plan the week', 9);
  await (await open(first)).log();
  const blocked = itemOn('Cancel the old phone line', 10);
  const { rows, chosen, log } = await open(first, blocked, itemOn('Confirm the venue', 11));
  await vi.waitFor(() => expect(chosen.value).toHaveLength(1), 5000);
  expect(rows.map(({ existing, problem }) => [existing?.minutes, problem?.severity])).toEqual([
    [60, undefined],
    [undefined, 'block'],
    [undefined, undefined],
  ]);
  for (const row of rows) row.isTicked = true;
  await Promise.all([log(), log()]);
  expect(rows.map(({ state }) => state)).toEqual(['logged', 'pending', 'logged']);
  expect(await logged()).toHaveLength(3);
  expect(onDone).toHaveBeenLastCalledWith({ logged: 2, failed: 0 });
});

it('leaves out a meeting whose recorded call is in the list', async () => {
  const half = { startTime: at(9.5), endTime: at(10), duration: 1_800_000 };
  const meeting = { ...itemOn('Plan the week', 9), id: 'm', description: 'Stand-up', ...half };
  const elsewhere = itemOn('Confirm the venue', 9);
  const { rows } = await open(meeting, itemOn('Plan the week', 9), elsewhere);
  expect(rows.map(({ isTicked, repeatText }) => [isTicked, repeatText])).toEqual([
    [false, 'The same time is in “Bulk”.'],
    [true, ''],
    [true, ''],
  ]);
});

it('skips what somebody has logged since the list was checked', async () => {
  const item = itemOn('Plan the week', 9);
  const slow = await open(item, itemOn('Confirm the venue', 10));
  await slow.checks;
  await (await open(item)).log();
  await slow.log();
  expect(slow.rows.map(({ state }) => state)).toEqual(['skipped', 'logged']);
  expect(outcomeText(slow.run.value)).toBe('1 logged, 1 skipped');
  expect(await logged()).toHaveLength(2);
});

it('goes on after a failure, and marks only what is surely logged', async () => {
  const { control, desktop } = page;
  await control.fault({ ...POSTS, fault: { answer: { status: 503 } }, times: 1 });
  await control.fault({ ...POSTS, skip: 1, fault: { instead: 'close' }, times: 1 });
  const { run, log } = await open(
    itemOn('Plan the week', 9),
    itemOn('Confirm the venue', 10),
    itemOn('Plan the week', 11, { id: 'last', startTime: 0 }),
    itemOn('Plan the week', 12, { id: 'good', ...{ _fromRule: true }, projectId: 4 }),
  );
  await log();
  expect(run.value.map(({ state, errorText }) => [state, errorText])).toEqual([
    ['failed', expect.stringContaining('Check your connection')],
    ['uncertain', expect.stringContaining('It may have been saved')],
    ['failed', 'It has no start time.'],
    ['logged', ''],
  ]);
  expect(onDone).toHaveBeenCalledWith({ logged: 1, failed: 3 });
  expect(desktop.acceptSuggestion.mock.calls).toMatchObject([
    [
      'good',
      expect.anything(),
      page.account.uuid,
      { projectId: 4, startTime: at(12), endTime: at(13) },
    ],
  ]);
});

it('offers a logged meeting no more, though its calendar reports the log later', async () => {
  const events = await page.control.records(ACME, 'events');
  const day = events.find(({ title }) => title === 'Budget talk')?.start.slice(0, 10) ?? '';
  const { calendarEvents, loadCalendarEvents } = useCalendarEvents();
  const talk = () => calendarEvents.value.find(({ title }) => title === 'Budget talk');
  await loadCalendarEvents(day);
  expect(talk()?.timelog).toBeNull();
  await page.control.settings(ACME, { eventLogDelaySeconds: 60 });
  const target = { projectId: null, taskId: tasks['Plan the week'], taskName: 'Plan the week' };
  await (await open({ ...talk(), ...target, _isCalendarEvent: true } as ReadyItem)).log();
  await loadCalendarEvents(day);
  expect(talk()?.timelog).toMatchObject({ minutes: 52, task: { name: 'Plan the week' } });
});

it.each([
  [{ description: 'Join by phone: …' }, 'Stand-up'],
  [{ description: 'Planned', writtenText: 'Planned' }, 'Planned'],
])('logs a meeting by its title or in the person’s own words', (more, description) => {
  const times = { startTime: at(9), endTime: at(10), duration: 3_600_000 };
  const meeting = { title: 'Stand-up', ...times, ...more, _isCalendarEvent: true } as ReadyItem;
  const row = bulkLogRowOf(meeting, { minutesRule: () => 60, isBillable: true });
  expect(row.payload).toMatchObject({ description, isBillable: true, startTime: '09:00' });
});

it.each([
  [undefined, true],
  [false, false],
])('logs work as billable as the last log was, unless somebody said %s', (billable, isBillable) => {
  const work = itemOn('Plan the week', 9, { billable });
  const { payload } = bulkLogRowOf(work, { minutesRule: () => 60, isBillable: true });
  expect(payload?.isBillable).toBe(isBillable);
});

it('logs a fair of three days as one working day, as its card in the calendar does', () => {
  const duration = 56 * 3_600_000;
  const times = { startTime: at(10), endTime: at(10) + duration, duration };
  const fair = { title: 'Fair', ...times, inAllDayStrip: true, _isCalendarEvent: true };
  const minutesRule: MinutesRule = (item) => (item.duration ?? 0) / 60_000;
  const { payload } = bulkLogRowOf(fair as ReadyItem, { minutesRule, isBillable: true });
  expect(payload).toMatchObject({ minutes: 480, startTime: '09:00' });
});
