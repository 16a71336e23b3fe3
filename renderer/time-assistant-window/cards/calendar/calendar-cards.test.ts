import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { mount, type VueWrapper } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CalendarEntry, CalendarLogAction, EntryTimelog } from '../../calendar/records';
import TimelineAllDayCard from './TimelineAllDayCard.vue';
import TimelineCalendarCard from './TimelineCalendarCard.vue';
import TimelineTimeBlockCard from './TimelineTimeBlockCard.vue';
import TimelineUnavailableCard from './TimelineUnavailableCard.vue';

const START = new Date(2027, 0, 5, 9).getTime();
const place = { top: 0, height: 118 };
const dialog: CalendarLogAction = { kind: 'dialog', label: 'Log time…', durationMs: 1 };
const timelog = { id: 5, minutes: 45 } as EntryTimelog;
let desktop: ReturnType<typeof createTestBridge>['desktop'];

beforeEach(() => {
  ({ desktop } = createTestBridge());
  setActivePinia(createPinia());
});

const entry = (minutes: number, fields: Partial<CalendarEntry> = {}): CalendarEntry => ({
  id: 'e1',
  title: 'Budget talk',
  description: '<p>Agenda</p><p>Notes</p>',
  startTime: START,
  endTime: START + minutes * 60_000,
  duration: minutes * 60_000,
  allDay: false,
  inAllDayStrip: false,
  status: 'confirmed',
  type: 'default',
  calendarType: 'google',
  calendarId: 1,
  isTimeBlock: false,
  timeBlock: null,
  guests: [],
  organizer: null,
  timelog: null,
  rawEvent: {},
  ...fields,
});

it('logs a meeting from its icon, without a click on the card', async () => {
  const card = mount(TimelineCalendarCard, {
    props: { ...place, event: entry(60), logAction: dialog },
  });
  const control = card.get('[data-log-kind="dialog"]');
  await control.trigger('click');
  await control.trigger('keydown', { key: 'Enter' });
  expect(card.emitted('log-event')).toEqual([['e1'], ['e1']]);
  await card.setProps({ logging: true });
  await control.trigger('click');
  await card.setProps({ logging: false, logAction: { kind: 'logged' } });
  await control.trigger('click');
  expect(card.emitted('log-event')).toHaveLength(2);
  expect(card.emitted('click-event')).toBeUndefined();
  await card.get('[data-timeline-card]').trigger('click');
  expect(card.emitted('click-event')).toEqual([['e1']]);
});

it.each<[string, Partial<CalendarEntry['rawEvent']>, links: string[]]>([
  ['Room 4', {}, []],
  [' https://us02.zoom.us/j/1', {}, ['Join Zoom']],
  ['https://maps.example/4', {}, ['https://maps.example/4']],
  ['', { videoCallLink: 'https://meet.example/4' }, ['Join video call']],
])('links a meeting in %j with %j', async (location, more, links) => {
  const rawEvent = { location, ...more };
  const card = mount(TimelineCalendarCard, { props: { ...place, event: entry(60, { rawEvent }) } });
  expect(card.findAll('a').map((link) => link.text())).toEqual(links);
  if (!links.length) return;
  await card.get('a').trigger('click');
  expect(desktop.openExternal).toHaveBeenCalledWith((more.videoCallLink ?? location).trim());
  expect(card.emitted('click-event')).toBeUndefined();
});

it('tells more of longer meetings', () => {
  const textAt = (height: number) =>
    mount(TimelineCalendarCard, { props: { top: 0, height, event: entry(60) } }).text();
  expect(textAt(118)).not.toContain('Agenda');
  expect(textAt(120)).toContain('Agenda Notes');
});

it('opens a card without room for text where the pointer rests, but none that is dragged', async () => {
  vi.useFakeTimers();
  const props = { top: 0, height: 8, event: entry(5) };
  const point = async (card: VueWrapper): Promise<boolean[]> => {
    const isClosed = () => card.find('.closed').exists();
    await card.trigger('mouseenter');
    const atFirst = isClosed();
    await vi.runAllTimersAsync();
    const afterwards = isClosed();
    await card.trigger('mouseleave');
    return [atFirst, afterwards, isClosed()];
  };
  expect(await point(mount(TimelineCalendarCard, { props }))).toEqual([true, false, true]);
  expect(await point(mount(TimelineTimeBlockCard, { props }))).toEqual([true, false, true]);
  const dragged = mount(TimelineTimeBlockCard, { props: { ...props, dragging: true } });
  expect(await point(dragged)).toEqual([true, true, true]);
  vi.useRealTimers();
});

const work = { taskCompleted: false, timelog: null } as CalendarEntry['timeBlock'];
const block = (minutes: number, fields: Partial<CalendarEntry> = {}) =>
  entry(minutes, { isTimeBlock: true, calendarType: 'blocked_time', timeBlock: work, ...fields });

it.each<[number, Partial<CalendarEntry>, string, string]>([
  [14, {}, 'xs', '09:00 - 09:14'],
  [30, {}, 'sm', '09:00 - 09:30'],
  [90, {}, 'auto', '09:00 - 10:30'],
  [90, { timelog }, 'auto', 'Logged: 1h 30m'],
  [0, { timelog }, 'auto', 'Logged: 1h'],
])('shows a time block of %i minutes with %j as "%s"', (minutes, fields, size, text) => {
  const event = block(minutes, fields);
  const card = mount(TimelineTimeBlockCard, { props: { ...place, event, draggable: true } });
  expect(card.attributes('data-size')).toBe(size);
  expect(card.text()).toContain(text);
  expect(card.findAll('[data-time-block-resize]')).toHaveLength(minutes === 14 ? 0 : 2);
});

it('writes times as the account has them', () => {
  const account = accountRecord('a');
  account.extra = { ...account.extra, timeFormat: 'h:mmA' } as typeof account.extra;
  useAccountStore().setCurrentAccount(account, true);
  const card = mount(TimelineTimeBlockCard, { props: { ...place, event: block(90) } });
  expect(card.text().replace(/\s/g, ' ')).toContain('9:00 am - 10:30 am');
});

it('offers to log and delete a time block under the pointer, and is held by the rest', async () => {
  const deleteAction = { shown: true, enabled: true, logged: false, label: 'Delete time block' };
  const props = { ...place, event: block(60), logAction: dialog, draggable: true, deleteAction };
  const card = mount(TimelineTimeBlockCard, { props });
  const icon = () => card.get('[data-icon]').attributes('data-icon');
  expect([icon(), card.find('[data-time-block-delete]').exists()]).toEqual(['time-block', false]);

  await card.trigger('mouseenter');
  expect(icon()).toBe('calendar-log-time-button');
  const trash = card.get('[data-time-block-delete]');
  for (const control of [trash, card.get('[data-icon]')]) {
    await control.trigger('mousedown');
    await control.trigger('click');
  }
  expect([card.emitted('delete-event'), card.emitted('log-event')]).toEqual([
    [[props.event]],
    [['e1']],
  ]);
  expect([card.emitted('drag-start'), card.emitted('click-event')]).toEqual([undefined, undefined]);

  await card.get('.tb-title').trigger('mousedown');
  await card.get('[data-time-block-resize="top"]').trigger('mousedown');
  const kinds = card.emitted<[unknown, string]>('drag-start')?.map(([, kind]) => kind);
  expect(kinds).toEqual(['move', 'resize-top']);
  await card.setProps({ dragging: true });
  expect(card.find('[data-time-block-delete]').exists()).toBe(false);
});

it('leads from a whole day to its log, also from its icon', async () => {
  const dates = { start: { date: '2027-01-05' }, end: { date: '2027-01-07' } };
  const event = entry(2880, { allDay: true, inAllDayStrip: true, rawEvent: dates, timelog });
  const card = mount(TimelineAllDayCard, { props: { event, logAction: { kind: 'logged' } } });
  const control = card.get('[data-log-kind]');
  await control.trigger('click');
  await card.trigger('mouseenter');
  expect(card.emitted()).not.toHaveProperty('hover-event');
  expect(card.emitted('click-event')).toBeUndefined();
  await card.setProps({ clickable: true, loggedOnLabel: 'Monday, January 4' });
  await control.trigger('click');
  await card.trigger('keydown', { key: 'Enter' });
  expect(card.emitted('click-event')).toHaveLength(2);

  vi.useFakeTimers();
  await card.get('.name').trigger('mouseenter');
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(document.querySelector('[role="tooltip"]')?.textContent).toMatch(
    /All day, .*5 – .*6.*45m logged.*Logged on Monday/,
  );
});

it('opens the workload of a day off once for a key that is held', async () => {
  const unavailableTime = {
    id: 'a',
    eventId: 1,
    isPublicHoliday: false,
    typeName: null,
    label: 'Paid time off',
    description: 'Afternoon',
    minutes: 240,
    allDay: false,
    holidayEvent: false,
  };
  const card = mount(TimelineUnavailableCard, { props: { unavailableTime } });
  expect(card.text()).toBe('Paid time off · Afternoon4h');
  await card.trigger('keydown', { key: 'Enter' });
  await card.trigger('keydown', { key: 'Enter', repeat: true });
  await card.trigger('keydown', { key: ' ' });
  expect(card.emitted('open')).toHaveLength(1);
  await card.trigger('keyup', { key: ' ' });
  expect(card.emitted('open')).toHaveLength(2);
});
