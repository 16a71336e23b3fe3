import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useTemplateRef } from 'vue';
import { newTimerRecord } from '../timer-record';
import { useTimerStore } from '../timer-store';
import { useTaskDrop } from './useTaskDrop';

const TASKS: Record<string, object> = {
  7: { id: 7, content: 'Draw', 'project-name': 'Site' },
  8: { id: 8, content: 'Done', completed: true },
  9: { id: 9, content: 'Secret', userPermissions: { canLogTime: false } },
};

async function openZone() {
  setActivePinia(createPinia());
  createTestBridge({
    dbLoadTimers: async () => [newTimerRecord({ uuid: 'a', name: 'Known', taskId: 3 }, '1', 0)],
    dbAddTimer: async (timer) => timer as TimerRecord,
    async apiRequest({ url }) {
      const task = TASKS[/(\d+)\.json/.exec(url)?.[1] ?? ''];
      return task ? jsonReply({ 'todo-item': task }) : jsonReply(null, 503);
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.currentAccount = accountRecord('a');
  const timers = useTimerStore();
  await timers.loadTimers('a');
  const zone = mount({
    setup: () => useTaskDrop(useTemplateRef<HTMLElement>('zone')),
    template: '<main ref="zone" />',
  });
  await flushPromises();
  return {
    timers,
    async drop(data: Record<string, string>) {
      const dataTransfer = {
        types: Object.keys(data),
        getData: (type: string) => data[type] ?? '',
      };
      await zone.trigger('drop', { dataTransfer });
      await flushPromises();
    },
  };
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

const link = (account: string, id: number) => ({
  'text/uri-list': `https://${account}.lumivane.example/app/tasks/${id}`,
});

it.each([
  ['a task', { 'lumivane/task': '{"id":7}' }, 'Draw', undefined],
  ['a link to a task', link('a', 7), 'Draw', undefined],
  ['a task with a timer', link('a', 3), 'Known', /already exists/],
  ['a completed task', link('a', 8), 'Known', /is complete/],
  ['a task that takes no time', link('a', 9), 'Known', /can't log time/],
  ['another account’s task', link('b', 7), 'Known', /Switch to that account/],
  ['a task that can’t be read', link('a', 10), 'Known', /Couldn't add a timer/],
  ['a text', { 'text/plain': 'Letter' }, 'Known', /isn't a task/],
])('makes a timer of %s, or says why not', async (_what, data, last, message) => {
  const { timers, drop } = await openZone();
  const { toasts } = useToasts();
  toasts.value = [];
  await drop(data as Record<string, string>);
  expect(timers.timers.at(-1)?.name).toBe(last);
  const said = toasts.value.map((toast) => toast.message);
  expect(said).toEqual(message ? [expect.stringMatching(message)] : []);
});

it('makes one timer of a task that is dropped twice, and leaves the one that was chosen since', async () => {
  const { timers, drop } = await openZone();
  void drop(link('a', 7));
  void drop(link('a', 7));
  void timers.selectTimer({ _id: '1' });
  await flushPromises();
  expect(timers.timers.map(({ name }) => name)).toEqual(['Known', 'Draw']);
  expect(timers.selectedTimer?.name).toBe('Known');
});
