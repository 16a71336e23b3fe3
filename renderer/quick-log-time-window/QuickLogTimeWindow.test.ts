import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import QuickLogTimeWindow from './QuickLogTimeWindow.vue';

afterEach(() => void vi.useRealTimers());

it('logs on the day on which it is sent, also when the window stood open overnight', async () => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 18), toFake: ['Date'] });
  const pinia = createPinia();
  setActivePinia(pinia);
  const sent: unknown[] = [];
  const { desktop, emit } = createTestBridge({
    takeQuickLogTimePrefill: async () => ({ text: '1h 30m review' }),
    async apiRequest({ body }) {
      if (body?.kind === 'json') sent.push(JSON.parse(body.text));
      return jsonReply({
        STATUS: 'OK',
        timeLogId: '5',
        timelogs: [],
        projects: [],
        tasks: [{ id: 3 }],
      });
    },
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const page = mount(QuickLogTimeWindow, { global: { plugins: [pinia] } });
  emit('task-selected', { id: 3, content: 'Review' });
  await flushPromises();

  vi.setSystemTime(new Date(2025, 2, 13, 9));
  await page
    .findAll('button')
    .find((button) => button.text() === 'Log time')
    ?.trigger('click');
  await vi.waitFor(() => expect(desktop.closeQuickLogTimeWindow).toHaveBeenCalled());
  expect(sent).toMatchObject([{ 'time-entry': { date: '20250313', hours: 1, minutes: 30 } }]);
});
