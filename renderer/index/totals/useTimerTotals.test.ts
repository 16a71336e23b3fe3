import type { ApiReply } from '@common/requests/records';
import { localDateKey } from '@common/timers/totals';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { useTimerStore } from '@shared/timers/timer-store';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent } from 'vue';
import { useTimerTotals } from './useTimerTotals';
import { useUnavailableTimes } from './useUnavailableTimes';

const NOW = new Date(2026, 11, 23, 15);

const logged = (minutes: number, hasMore = false): ApiReply =>
  jsonReply({
    timelogs: [{ timeLogged: NOW.toISOString(), minutes }],
    meta: { page: { hasMore } },
  });

/** The screen of an account; its requests wait until they are answered. */
async function openScreen(accountUuid: string) {
  setActivePinia(createPinia());
  const waiting: { account: string; reply: (reply: ApiReply) => Promise<void> }[] = [];
  let timeOff: ApiReply = jsonReply({ unavailableTimes: [] });
  const timeOffRequests: URL[] = [];
  const { emit } = createTestBridge({
    apiRequest: ({ url, accountUuid: account }) => {
      if (url.includes('unavailabletimes')) {
        timeOffRequests.push(new URL(url));
        return Promise.resolve(timeOff);
      }
      return new Promise((resolve) => {
        const reply = async (given: ApiReply) => {
          resolve(given);
          await flushPromises();
        };
        waiting.push({ account: account ?? '', reply });
      });
    },
  });
  const accounts = useAccountStore();
  accounts.setCurrentAccount(accountRecord(accountUuid), true);
  let screen = {} as ReturnType<typeof useTimerTotals>;
  const open = () =>
    mount(
      defineComponent(() => {
        screen = useTimerTotals();
        return () => null;
      }),
    );
  return {
    accounts,
    waiting,
    async answer(index: number, reply: ApiReply) {
      await flushPromises();
      await waiting[index]?.reply(reply);
    },
    timeOffRequests,
    emit,
    answerTimeOff: (reply: ApiReply) => void (timeOff = reply),
    async open() {
      open();
      await flushPromises();
      return screen;
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers({
    now: NOW,
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('loads once for many who ask, and once more for what came meanwhile', async () => {
  const { open, waiting, answer, emit } = await openScreen('busy');
  const { totals, summary, refresh } = await open();
  expect([totals.value, summary.value.loading]).toEqual([null, true]);
  void refresh();
  void refresh({ force: true });
  void refresh({ force: true });
  await answer(0, logged(30));
  expect(waiting).toHaveLength(2);
  await answer(1, logged(45, true));
  expect(totals.value?.todayMinutes).toBe(45);
  expect(summary.value).toMatchObject({ loading: false, truncated: true, failed: false });

  window.dispatchEvent(new Event('focus'));
  for (const pause of [500, 500, 700]) {
    emit('time-logged');
    await vi.advanceTimersByTimeAsync(pause);
  }
  expect(waiting).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(100);
  expect(waiting).toHaveLength(3);
});

it.each([
  ['the person', 'time', 0, 2],
  ['a colleague', 'time', 1, 1],
  ['the person, but no time,', 'calendar', 0, 1],
])('follows what %s changes on the site', async (_, eventType, other, loads) => {
  const { accounts, open, waiting, answer, emit } = await openScreen('site');
  await open();
  await answer(0, logged(30));
  const userId = Number(accounts.currentAccount?.account.user.id) + other;
  const eventData = { actionType: 'added', itemId: 1, userId };
  emit('websocket-time-assistant-event', { eventType, eventData, socketId: null });
  await vi.advanceTimersByTimeAsync(1000);
  expect(waiting).toHaveLength(loads);
});

it('loads what it missed as soon as live updates are back', async () => {
  const { open, answer } = await openScreen('signed-out');
  const { totals } = await open();
  await answer(0, jsonReply({}, 401));
  const timers = useTimerStore();
  timers.setWebSocketAuthenticated(true);
  await answer(1, logged(30));
  expect(totals.value?.todayMinutes).toBe(30);

  timers.setWebSocketAuthenticated(false);
  await vi.advanceTimersByTimeAsync(120_000);
  timers.setWebSocketAuthenticated(true);
  await answer(2, logged(50));
  expect(totals.value?.todayMinutes).toBe(50);
});

it('keeps to its account and day', async () => {
  const { accounts, open, waiting, answer } = await openScreen('first');
  const { totals, summary } = await open();
  accounts.setCurrentAccount(accountRecord('second'), true);
  await answer(0, logged(30));
  expect([totals.value, waiting[1]?.account]).toEqual([null, 'second']);
  await answer(1, logged(10));
  expect(totals.value?.todayMinutes).toBe(10);
  for (const uuid of ['first', 'second']) {
    accounts.setCurrentAccount(accountRecord(uuid), true);
    await flushPromises();
  }
  await answer(2, logged(30));
  expect(totals.value?.todayMinutes).toBe(10);
  await answer(3, logged(10));

  // After midnight nothing is known of the new day until it has loaded.
  await vi.advanceTimersByTimeAsync(10 * 3_600_000);
  expect([totals.value, waiting.length]).toEqual([null, 5]);
  await answer(4, jsonReply({}, 500));
  expect(summary.value).toMatchObject({ failed: true, breakdown: null, loading: false });
});

it('never sets the hours of one day against the target of the next', async () => {
  const { open, answer, answerTimeOff } = await openScreen('late');
  const tomorrow = localDateKey(NOW.getTime() + 86_400_000);
  const event = { id: 4, type: 'publicHolidays' };
  answerTimeOff(jsonReply({ unavailableTimes: [{ event, dates: { [tomorrow]: {} } }] }));
  vi.setSystemTime(new Date(2026, 11, 23, 23, 59, 30));
  const { totals } = await open();
  await answer(0, logged(30));
  await vi.advanceTimersByTimeAsync(40_000);
  useSettingsStore().dailyTargetHours = 6;
  expect(totals.value).toMatchObject({
    todayMinutes: 30,
    dailyTargetMinutes: 360,
    todayOff: false,
  });
});

it('shows what it had when a load fails', async () => {
  const { open, answer } = await openScreen('flaky');
  const { totals, summary, refresh } = await open();
  await answer(0, logged(30));
  void refresh({ force: true });
  await answer(1, jsonReply({ no: 'timelogs' }));
  expect(totals.value?.todayMinutes).toBe(30);
  expect(summary.value.failed).toBe(true);
});

it('asks for nothing while nobody looks', async () => {
  const { open, waiting, timeOffRequests } = await openScreen('resting');
  useSettingsStore().showTimerTotals = false;
  const { setSummaryOpen } = await open();
  window.dispatchEvent(new Event('focus'));
  expect([waiting, timeOffRequests]).toEqual([[], []]);
  setSummaryOpen(true);
  await flushPromises();
  expect(waiting).toHaveLength(1);
});

it('lowers the targets by time off, which is read rarely', async () => {
  const { open, answer, answerTimeOff, timeOffRequests } = await openScreen('away');
  answerTimeOff(jsonReply({}, 500));
  const { totals } = await open();
  await answer(0, logged(30));
  const timeOff = useUnavailableTimes();
  const today = localDateKey(NOW);
  expect([totals.value?.dailyTargetMinutes, timeOff.isDayOff(today, 450)]).toEqual([450, false]);

  const event = { id: 4, type: 'publicHolidays' };
  answerTimeOff(jsonReply({ unavailableTimes: [{ event, dates: { [today]: {} } }] }));
  await vi.advanceTimersByTimeAsync(9 * 60_000);
  await timeOff.ensureFresh();
  expect(timeOffRequests).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(60_000);
  await Promise.all([timeOff.ensureFresh(), timeOff.ensureFresh()]);
  expect(timeOffRequests).toHaveLength(2);
  expect(Object.fromEntries(timeOffRequests[0]?.searchParams ?? [])).toMatchObject({
    userId: '12',
    startDate: '2026-12-21',
    endDate: '2027-01-03',
  });
  expect([totals.value?.todayOff, timeOff.isDayOff(today, 450)]).toEqual([true, true]);
  expect(timeOff.isDayOff('2027-01-04', 450)).toBe(false);
  await vi.advanceTimersByTimeAsync(29 * 60_000);
  await timeOff.ensureFresh();
  expect(timeOffRequests).toHaveLength(2);
});
