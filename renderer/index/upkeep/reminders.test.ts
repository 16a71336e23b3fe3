import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useReminders } from './useReminders';

const MINUTE = 60_000;

beforeEach(() => {
  // A Thursday.
  vi.useFakeTimers({ now: new Date('2027-03-04T08:00') });
  sessionStorage.clear();
});
afterEach(() => vi.useRealTimers());

interface Service {
  timelogs?: { timeLogged: string; minutes: number }[];
  /** Minutes off today. */
  timeOff?: number;
}

async function openWindow({ timelogs = [], timeOff }: Service = {}) {
  setActivePinia(createPinia());
  const bridge = createTestBridge({
    async apiRequest({ url }) {
      if (url.includes('/time.json')) return jsonReply({ timelogs });
      const dates = { '2027-03-04': { totalMinutes: timeOff } };
      return jsonReply({ unavailableTimes: timeOff ? [{ event: { id: 1 }, dates }] : [] });
    },
  });
  // An account of its own: the page keeps the time off that it has read.
  useAccountStore().currentAccount = accountRecord(`of-${timeOff ?? 0}`);
  const settings = useSettingsStore();
  settings.volume = 0;
  settings.reminders = { ...settings.reminders, nothingTrackedEnabled: true, intervalMinutes: 45 };
  mount({ setup: useReminders, template: '<i />' });
  await flushPromises();
  return {
    ...bridge,
    settings,
    pass: (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE),
    told: () => bridge.desktop.showNotification.mock.calls.map(([{ title }]) => title),
  };
}

it('follows the working hours as they are changed', async () => {
  const { settings, pass, told } = await openWindow();
  settings.workingHours = { startTime: '11:00', endTime: '15:00', daysOfWeek: [4] };
  await pass(3.5 * 60);
  expect(told()).toEqual([]);
  await pass(31);
  expect(told()).toEqual(['Start a timer', 'Nothing tracked yet today']);
});

it.each<[string, Service, string[]]>([
  ['time was logged', { timelogs: [{ timeLogged: '2027-03-04T08:00', minutes: 5 }] }, []],
  [
    'it was logged yesterday',
    { timelogs: [{ timeLogged: '2027-03-03T08:00', minutes: 5 }] },
    ['Nothing tracked yet today'],
  ],
  ['today is a day off', { timeOff: 480 }, []],
])('tells that nothing is tracked, or not: %s', async (_what, service, expected) => {
  const { settings, pass, told } = await openWindow(service);
  settings.notifyStart = false;
  await pass(10 * 60);
  expect(told()).toEqual(expected);
});

it('counts from the last time log', async () => {
  const { emit, pass, told } = await openWindow({
    timelogs: [{ timeLogged: '2027-03-04T09:40', minutes: 30 }],
  });
  await pass(100);
  emit('time-logged');
  await pass(44);
  expect(told()).toEqual([]);
  await pass(1);
  expect(told()).toEqual(['Start a timer']);
});
