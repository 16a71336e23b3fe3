import type { ApiReply } from '@common/requests/records';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { addDays } from '@common/time/days';
import { getTodayStr, tsToLocalDateStr } from '@common/time/local-day';
import type { DayTimelogItem } from './day-timelogs';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge, type TestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import type { PageBridge } from '@common/bridge/page-bridge';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { useSentLogs } from '../shared/useSentLogs';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import TimelineView from '../timeline/TimelineView.vue';
import TimeAssistantWindow from './TimeAssistantWindow.vue';

const NOW = new Date('2027-01-05T15:00:00');
const dayAfter = (days: number) => tsToLocalDateStr(addDays(new Date(), days).getTime());
const noon = (date: string) => new Date(`${date}T12:00:00`).getTime();

let suggestions: SuggestedLog[];
let timelogs: DayTimelogItem[];
/** What the service says of a single time log. */
let answerTimelog: (id: string) => ApiReply;
let accountUuid: string;
let bridge: TestBridge<PageBridge>;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval'] });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.clear();
  suggestions = [];
  timelogs = [];
  answerTimelog = () => jsonReply({ timelog: { deleted: false } });
  accountUuid = 'a';
  const status = { isRunning: false, isPaused: false, currentApp: null };
  bridge = createTestBridge({
    getCurrentAccountUuid: async () => accountUuid,
    getDayTimeline: async (date, account): Promise<DayTimeline> => ({
      date,
      accountUuid: account,
      sessions: [],
      workBlocks: [],
      suggestedLogs: structuredClone(suggestions),
      appSummary: [],
      totalTrackedMs: 0,
      totalWorkBlockMs: 0,
      gaps: [],
    }),
    acceptSuggestion: async (id, _date, _account, { timeLogId }) => {
      suggestions = suggestions.map((one) =>
        one.id === id ? { ...one, timeLogId, status: 'logged' } : one,
      );
      return null;
    },
    revertLoggedSuggestion: async (id) => {
      suggestions = suggestions.map((one) =>
        one.id === id ? { ...one, timeLogId: null, status: 'accepted' } : one,
      );
      return null;
    },
    timeAssistantGetStatus: async () => status,
    dbGetSettings: async () => ({ _id: 'settings', theme: 'light' }),
    apiRequest: async ({ url }) => {
      const id = /time\/(\w+)\.json/.exec(url)?.[1];
      return id ? answerTimelog(id) : jsonReply({ timelogs });
    },
  });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});
afterEach(() => {
  vi.useRealTimers();
  useToasts().toasts.value = [];
});

async function open(): Promise<VueWrapper> {
  const settings = useSettingsStore();
  await settings.loadSettings();
  settings.timeAssistantEnabled = true;
  const page = mount(TimeAssistantWindow, { attachTo: document.body });
  await vi.waitFor(() => expect(page.find('[aria-busy="false"]').exists()).toBe(true));
  await vi.dynamicImportSettled();
  await flushPromises();
  return page;
}

const suggestion = (changes: Partial<SuggestedLog>) =>
  ({
    id: 's1',
    status: 'accepted',
    projectId: 7,
    timeLogId: null,
    startTime: noon(getTodayStr()),
    duration: 3_600_000,
    appBreakdown: [],
    sessionIds: [],
    workBlockIds: [],
    ...changes,
  }) as SuggestedLog;

const button = (page: VueWrapper, name: string) => page.get(`button[aria-label="${name}"]`);
const shownMessages = () => useToasts().toasts.value.map(({ message }) => message);
const stored = () => useTimeAssistantStore().suggestedLogs[0];

it('goes from day to day, never past today', async () => {
  const page = await open();
  const store = useTimeAssistantStore();
  expect(page.get('h1').text()).toBe('Today');
  expect(button(page, 'Next day').attributes('disabled')).toBeDefined();

  await button(page, 'Previous day').trigger('click');
  await flushPromises();
  expect([store.selectedDate, page.get('h1').text()]).toEqual([dayAfter(-1), 'Monday, January 4']);
  await button(page, 'Next day').trigger('click');
  expect(store.selectedDate).toBe(getTodayStr());
});

it('takes a press of "Today" before the day can be drawn', async () => {
  const onError = vi.fn();
  const page = mount(TimeAssistantWindow, { global: { config: { errorHandler: onError } } });
  await flushPromises();
  await page.get('h1 button').trigger('click');
  expect(onError).not.toHaveBeenCalled();
});

it('follows the date only from today, once somebody looks', async () => {
  await open();
  const store = useTimeAssistantStore();
  vi.setSystemTime(addDays(NOW, 1));
  await vi.advanceTimersByTimeAsync(120_000);
  expect(store.selectedDate).toBe(dayAfter(-1));
  window.dispatchEvent(new Event('focus'));
  expect(store.selectedDate).toBe(dayAfter(0));

  store.setSelectedDate(dayAfter(-3));
  await flushPromises();
  bridge.emit('time-assistant-refresh');
  expect(store.selectedDate).toBe(dayAfter(0));
});

it('loads the day once after a shower of live events', async () => {
  const page = await open();
  const { getDayTimeline } = bridge.desktop;
  getDayTimeline.mockClear();
  const event = {
    eventType: 'time',
    eventData: { actionType: 'new', itemId: 1, userId: 2 },
    socketId: null,
  };
  for (const wait of [1000, 900, 1999]) {
    bridge.emit('websocket-time-assistant-event', event);
    await vi.advanceTimersByTimeAsync(wait);
  }
  expect(getDayTimeline).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(getDayTimeline).toHaveBeenCalledOnce();

  // Of a day that has passed only the service can have news.
  useTimeAssistantStore().setSelectedDate(dayAfter(-1));
  await flushPromises();
  const timeLogged = new Date(noon(dayAfter(-1))).toISOString();
  timelogs = [{ id: 5, minutes: 60, timeLogged, projectId: 7 }];
  bridge.emit('websocket-time-assistant-event', event);
  await vi.advanceTimersByTimeAsync(2000);
  expect(page.getComponent(TimelineView).props('timelogs')).toHaveLength(1);

  // Of what happened while the computer slept nobody tells.
  timelogs = [];
  for (const isConnected of [false, true]) bridge.emit('websocket-auth-state-changed', isConnected);
  await vi.advanceTimersByTimeAsync(2000);
  expect(page.getComponent(TimelineView).props('timelogs')).toHaveLength(0);
});

it('notes what was logged, with the time that it was logged for', async () => {
  suggestions = [suggestion({})];
  const page = await open();
  const loggedTo = { projectId: 7, projectName: 'Website', taskId: null, taskName: null };
  const loggedSpan = { startTime: 1, endTime: 2 };
  const item = { suggestionId: 's1', timeLogId: 5, isCalendarEvent: false, loggedTo, loggedSpan };
  const timeline = page.getComponent(TimelineView);
  timelogs = [{ id: 5, minutes: 60, timeLogged: NOW.toISOString(), projectId: 7 }];
  timeline.vm.$emit('logged', item);
  await flushPromises();
  expect(bridge.desktop.acceptSuggestion).toHaveBeenCalledWith('s1', getTodayStr(), 'a', {
    ...loggedTo,
    ...loggedSpan,
    timeLogId: 5,
  });
  expect(timeline.props('timelogs')).toMatchObject([{ id: 5 }]);

  bridge.desktop.acceptSuggestion.mockRejectedValueOnce(new Error('disk'));
  timeline.vm.$emit('logged', item);
  await flushPromises();
  expect(shownMessages()).toEqual([expect.stringContaining('Your time is logged, but')]);
});

it('links a suggestion to the log that somebody made elsewhere', async () => {
  suggestions = [suggestion({})];
  timelogs = [
    { id: 5, minutes: 60, timeLogged: new Date(noon(getTodayStr())).toISOString(), projectId: 7 },
  ];
  await open();
  expect(stored()).toMatchObject({ status: 'logged', timeLogId: 5 });
  expect(bridge.desktop.acceptSuggestion).toHaveBeenCalledOnce();
});

it('marks what was sent without an answer, and no more, and knows of it until the day does', async () => {
  const [date, startTime, minutes] = [getTodayStr(), noon(getTodayStr()), 60];
  const sent = { startTime, endTime: startTime + minutes * 60_000 };
  const payload = { projectId: 7, taskId: null, minutes, date, startTime: '12:00' };
  const day = { date, accountUuid: 'a' };
  const log = { day, itemId: 's1', isSuggestion: true, span: sent, payload, minutes };
  const logs = [{ ...log, sentAt: Date.now() }];
  bridge.desktop.getKeptDraft.mockResolvedValue(JSON.stringify({ format: 1, logs }));
  // The work went on meanwhile.
  suggestions = [suggestion({ endTime: sent.endTime + 600_000, duration: 4_200_000 })];
  timelogs = [{ id: 5, minutes, timeLogged: new Date(startTime).toISOString(), projectId: 7 }];
  const knownAtLoads: number[] = [];
  const load = bridge.desktop.getDayTimeline.getMockImplementation();
  bridge.desktop.getDayTimeline.mockImplementation(async (...asked) => {
    knownAtLoads.push(useSentLogs().sentLogs.length);
    return (await load?.(...asked)) as DayTimeline;
  });
  await open();
  expect(bridge.desktop.acceptSuggestion.mock.calls).toEqual([
    ['s1', date, 'a', { ...sent, timeLogId: 5 }],
  ]);
  expect([knownAtLoads.at(-1), useSentLogs().sentLogs]).toEqual([1, []]);
});

it.each([
  ['deleted', () => jsonReply({ timelog: { deleted: true } }), 'accepted'],
  ['unknown to the service', () => jsonReply({}, 404), 'accepted'],
  ['on another day', () => jsonReply({ timelog: { deleted: false } }), 'logged'],
  ['behind a refusal', () => jsonReply({}, 403), 'logged'],
])('offers a suggestion again only when its log is gone: %s', async (_, answer, status) => {
  suggestions = [suggestion({ status: 'logged', timeLogId: 9 })];
  answerTimelog = answer;
  await open();
  expect(stored()?.status).toBe(status);
});

it('shows the day of the account that the app goes to, and none meanwhile', async () => {
  suggestions = [suggestion({ description: 'Of a' })];
  await open();
  const store = useTimeAssistantStore();
  accountUuid = 'b';
  let answer = (): void => {};
  const { getDayTimeline } = bridge.desktop;
  const load = getDayTimeline.getMockImplementation();
  getDayTimeline.mockImplementation(async (...day) => {
    await new Promise<void>((resolve) => (answer = resolve));
    return (await load?.(...day)) as DayTimeline;
  });
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  expect(store.suggestedLogs).toEqual([]);
  answer();
  await flushPromises();
  expect(store.shownDay?.accountUuid).toBe('b');
});

it('offers to turn it on, and records nobody who read that it failed', async () => {
  const page = await open();
  useSettingsStore().timeAssistantEnabled = false;
  await flushPromises();
  expect(page.text()).toContain('Time Assistant is off');
  // Also while the day before is on its way.
  const store = useTimeAssistantStore();
  store.setSelectedDate(dayAfter(-1));
  await nextTick();
  expect([store.shownDay, page.text()]).toEqual([
    null,
    expect.stringContaining('Time Assistant is off'),
  ]);
  await flushPromises();

  const { timeAssistantCheckPermission, dbSaveSettings } = bridge.desktop;
  timeAssistantCheckPermission.mockRejectedValueOnce(new Error('no'));
  const turnOn = () =>
    page.findAll('button').find((one) => one.text() === 'Turn on Time Assistant');
  await turnOn()?.trigger('click');
  await flushPromises();
  expect(dbSaveSettings.mock.lastCall).toEqual([{ _id: 'settings', timeAssistantEnabled: false }]);
  expect(shownMessages()).toEqual([expect.stringContaining("Couldn't turn on Time Assistant")]);

  await turnOn()?.trigger('click');
  await flushPromises();
  expect(dbSaveSettings.mock.lastCall).toEqual([{ _id: 'settings', timeAssistantEnabled: true }]);
  expect(turnOn()).toBeUndefined();
});

it('says when a day can’t be loaded, and keeps the last good one', async () => {
  const page = await open();
  bridge.desktop.getDayTimeline.mockRejectedValueOnce(new Error('disk'));
  await useTimeAssistantStore().loadTimeline();
  await flushPromises();
  expect(page.get('[role="alert"]').text()).toContain("Couldn't load this day's activity.");
  expect(page.findComponent(TimelineView).exists()).toBe(true);
  await page.get('[role="alert"] button').trigger('click');
  await flushPromises();
  expect(page.find('[role="alert"]').exists()).toBe(false);
});
