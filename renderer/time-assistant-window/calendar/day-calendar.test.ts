// @vitest-environment node
import { tsToLocalDateStr } from '@common/time/local-day';
import { ACME, BETA } from '@dev/site/testing';
import { useAccountStore } from '@shared/accounts/account-store';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { calendarSuggestionItem } from '../cards/suggestions/calendar-suggestion-item';
import { shiftDay } from './event-time';
import { recentCalendarLogs } from './recent-logs';
import type { CalendarEntry } from './records';
import { useCalendarEvents } from './useCalendarEvents';

let page: PageOnSite;
let today: string;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  page = await openPageOnSite();
});
beforeEach(async () => {
  await page.begin();
  recentCalendarLogs.clear();
  const [approval] = await page.control.records(ACME, 'approvals');
  today = shiftDay(approval?.date ?? '', 7);
});
afterAll(() => page.stop());

const LISTING = '*/calendars.json';
const named = (entries: readonly CalendarEntry[], title: string) =>
  entries.find((entry) => entry.title === title);

it('shows the events of connected calendars, without those that were cancelled', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  const events = calendar.calendarEvents.value;
  expect([calendar.error.value, calendar.loading.value]).toEqual([null, false]);
  expect(named(events, 'Rehearsal of the quarterly talk')).toBeUndefined();
  expect(new Set(events.map(({ calendarType }) => calendarType))).toEqual(
    new Set(['google', 'outlook']),
  );
  expect(events.map(({ startTime }) => startTime)).toEqual(
    events.map(({ startTime }) => startTime).sort((one, other) => one - other),
  );
  const talk = named(events, 'Budget talk');
  expect(talk).toMatchObject({ duration: 52 * 60_000, isTimeBlock: false, timeBlock: null });
  expect(talk?.guests.filter(({ isOrganizer }) => isOrganizer)).toHaveLength(1);

  // A day that says the same again redraws nothing.
  const before = [events, calendar.timeBlocks.value];
  await calendar.loadCalendarEvents(today);
  expect(calendar.calendarEvents.value).toBe(before[0]);
  expect(calendar.timeBlocks.value).toBe(before[1]);
  const listings = await page.control.requests({ path: LISTING });
  expect(listings).toHaveLength(3);
});

it('offers a working day for what goes on for a day and more', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(shiftDay(today, -2));
  const onCall = named(calendar.calendarEvents.value, 'On call');
  if (!onCall) throw new Error('Nobody is on call');
  const item = calendarSuggestionItem({ ...onCall, status: 'accepted' });
  const firstDay = tsToLocalDateStr(onCall.startTime);
  expect([item.startTime, item.endTime, item.duration]).toEqual([
    Date.parse(`${firstDay}T09:00`),
    Date.parse(`${firstDay}T17:00`),
    8 * 3_600_000,
  ]);
});

it('tells of time blocks what they are for, and which are closed', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  expect(calendar.timeBlocksAvailable.value).toBe(true);
  const scan = named(calendar.timeBlocks.value, 'Scan the printed pages');
  expect(scan?.timeBlock).toMatchObject({
    logBlock: 'project-inactive',
    logBlockReason: "This project isn't active",
  });
  const planned = named(calendar.timeBlocks.value, 'Plan the week');
  expect(planned).toMatchObject({
    timelog: { task: { name: 'Plan the week' } },
    disabled: false,
  });

  await calendar.loadCalendarEvents(shiftDay(today, -7));
  const approved = calendar.timeBlocks.value.filter(({ isDayApproved }) => isDayApproved);
  expect(approved.map(({ timelog }) => Boolean(timelog))).toContain(true);
  expect(approved.every(({ timelog, disabled }) => Boolean(timelog) === disabled)).toBe(true);
  expect(named(approved, 'Confirm the venue')).toMatchObject({ timelog: null, disabled: false });
});

it.each([{ status: 403 }, { body: { approvalsByDate: null } }])(
  'shows time blocks also when %j tells of no approved days',
  async (answer) => {
    await page.control.fault({ path: '*/approvals/daily.json', fault: { answer } });
    const calendar = useCalendarEvents();
    await calendar.loadCalendarEvents(today);
    expect(calendar.timeBlocksAvailable.value).toBe(true);
    expect(named(calendar.timeBlocks.value, 'Plan the week')?.disabled).toBe(false);
  },
);

it('takes a refused list of calendars for an answer, and asks again after a failure', async () => {
  const calendar = useCalendarEvents();
  const load = () => calendar.loadCalendarEvents(today);
  const of = (calendarType: string, status: number) =>
    page.control.fault({
      path: LISTING,
      query: { calendarType },
      fault: { answer: { status } },
    });
  const google = await of('google', 429);
  const blocks = await of('blocked_time', 500);
  await load();
  expect(calendar.error.value).toMatchObject({ status: 429 });
  expect([calendar.calendarEvents.value, calendar.timeBlocks.value]).toEqual([[], []]);
  await blocks.remove();
  await load();
  expect(calendar.timeBlocksAvailable.value).toBe(true);

  await google.remove();
  await of('google', 404);
  await load();
  expect(calendar.error.value).toBeNull();
  expect(calendar.calendarEvents.value.map((entry) => entry.calendarType)).not.toContain('google');

  const other = useCalendarEvents();
  await of('blocked_time', 403);
  await page.control.clearRequests();
  await other.loadCalendarEvents(today);
  await other.loadCalendarEvents(today);
  expect([other.timeBlocksAvailable.value, other.timeBlocks.value]).toEqual([false, []]);
  const listings = await page.control.requests({ path: LISTING });
  expect(listings.filter(({ query }) => query.flat().includes('blocked_time'))).toHaveLength(1);
});

it('keeps the entries of a day that can’t be read again, not those of another one', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  await page.control.fault({ path: '*/events.json', fault: { answer: { status: 500 } } });
  await calendar.loadCalendarEvents(today);
  const lists = () => [calendar.calendarEvents.value, calendar.timeBlocks.value];
  expect(calendar.error.value).toMatchObject({ status: 500 });
  expect(lists().every((list) => list.length > 0)).toBe(true);
  await calendar.loadCalendarEvents(shiftDay(today, 1));
  expect(lists()).toEqual([[], []]);
});

it('shows what was just logged until the service has had the time to say so', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  const talk = () => named(calendar.calendarEvents.value, 'Budget talk');
  const log = { id: 900, minutes: 52, project: null, task: null };
  const clock = vi.spyOn(Date, 'now');
  const now = Date.now();
  calendar.markCalendarEntryLogged(talk()?.id ?? '', log);
  calendar.updateLoggedTimelog('900', { minutes: 45, projectId: 3 });
  await calendar.loadCalendarEvents(today);
  expect(talk()?.timelog).toMatchObject({ id: 900, minutes: 45 });

  clock.mockReturnValue(now + 61_000);
  await calendar.loadCalendarEvents(today);
  expect(talk()?.timelog).toBeNull();
  clock.mockRestore();

  calendar.markCalendarEntryLogged(talk()?.id ?? '', log);
  calendar.forgetLoggedTimelog(900);
  expect([talk()?.timelog, recentCalendarLogs.size]).toEqual([null, 0]);
});

it('never shows one account what belongs to another', async () => {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  const events = { host: ACME, path: '*/events.json' };
  const { length: count } = await page.control.requests(events);
  await page.control.clearRequests();
  const held = await page.control.fault({ ...events, fault: { instead: 'hold' } });
  const late = calendar.loadCalendarEvents(today);
  await page.control.waitForRequests(events, { count });

  const beta = accountRecord('b');
  Object.assign(beta.account.installation, { apiEndPoint: `https://${BETA}/` });
  useAccountStore().setCurrentAccount(beta, true);
  const next = calendar.loadCalendarEvents(today);
  expect([calendar.calendarEvents.value, calendar.timeBlocks.value]).toEqual([[], []]);
  await held.release();
  await Promise.all([late, next]);
  expect([calendar.calendarEvents.value, calendar.timeBlocks.value]).toEqual([[], []]);

  useAccountStore().currentAccount = null;
  await calendar.loadCalendarEvents(today);
  expect([calendar.error.value, calendar.loading.value]).toEqual([null, false]);
});
