import type { ApiRequest } from '@common/requests/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { switchableAccountsKey } from '@shared/kit/dialogs/switchable-accounts';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import LogTimeWindow from './LogTimeWindow.vue';

const PROJECTS = [
  { id: 1, name: 'Website' },
  { id: 2, name: 'Support' },
];

async function openWindow(fields: Partial<TimerRecord>) {
  const pinia = createPinia();
  setActivePinia(pinia);
  const timer = newTimerRecord(
    { name: 'Design', time: 3600, uuid: 'a', ...fields },
    '7',
    Date.now(),
  );
  const logs: string[] = [];
  const { desktop } = createTestBridge({
    dbLoadTimers: async () => [timer],
    dbDeleteById: async () => 1,
    async apiRequest({ method, url }: ApiRequest) {
      const { pathname, host } = new URL(url);
      if (method === 'POST') {
        logs.push(`${host.split('.')[0]}${pathname}`);
        return jsonReply({ STATUS: 'OK', timeLogId: '5' });
      }
      if (pathname.endsWith('projects.json')) return jsonReply({ projects: PROJECTS });
      return jsonReply({ timelogs: [], tasks: [{ id: 3 }] });
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.setCurrentAccount(accounts.accounts[0], true);
  const page = mount(LogTimeWindow, {
    props: { timer },
    attachTo: document.body,
    global: { plugins: [pinia], provide: { [switchableAccountsKey as symbol]: accounts } },
  });
  await flushPromises();
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click');
    await flushPromises();
  };
  return { page, press, logs, accounts, desktop, timer };
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.clear();
});
afterEach(() => {
  useAlert().closeAlert();
  vi.restoreAllMocks();
});

it.each<[string, Partial<TimerRecord>, string[], string]>([
  [
    'the timer’s task',
    { taskId: 3, task: 'Review', projectId: 2, project: 'Support' },
    [],
    'tasks/3',
  ],
  [
    'its project, once the task is given up',
    { taskId: 3, task: 'Review', projectId: 2, project: 'Support' },
    ['Change'],
    'projects/2',
  ],
  ['the timer’s own project', { projectId: 2, project: 'Support' }, [], 'projects/2'],
  ['the project that was picked last', {}, [], 'projects/1'],
])('logs on %s', async (_name, fields, presses, target) => {
  localStorage.setItem('a_LPID', '1');
  const { press, logs, desktop } = await openWindow(fields);
  for (const name of [...presses, 'Log time']) await press(name);
  await vi.waitFor(() => expect(desktop.closeLogTimeWindow).toHaveBeenCalled());
  expect(logs).toEqual([`a/${target}/time_entries.json`]);
  expect(desktop.dbDeleteById).toHaveBeenCalledWith('7');
});

it('logs nothing in another account before a project of it is picked', async () => {
  const { page, press, logs, accounts } = await openWindow({ taskId: 3, task: 'Review' });
  accounts.setCurrentAccount(accounts.accounts[1], true);
  await flushPromises();
  await press('Log time');
  expect(page.text()).toContain('Pick a project to log time.');
  expect(logs).toEqual([]);
});

it('leaves the timer what it counted while the form was open', async () => {
  const { press, desktop, timer } = await openWindow({ projectId: 2, project: 'Support' });
  desktop.dbLoadTimers.mockResolvedValue([{ ...timer, time: 3600 + 12 * 60 }]);
  await press('Log time');
  await vi.waitFor(() => expect(useAlert().alertState.message).toContain('another 12m'));
  expect(desktop.dbDeleteById).not.toHaveBeenCalled();
  // The window that counts the timer lets go of it at 0 alone.
  const told = desktop.broadcastTimerUpdated.mock.calls.map(([{ time }]) => time);
  expect(told).toEqual([0, 12 * 60]);
});
