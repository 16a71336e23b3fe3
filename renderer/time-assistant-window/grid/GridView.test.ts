import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { makeDay } from '@dev/profile/activity/made-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTestBridge, type TestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import type { PageBridge } from '@common/bridge/page-bridge';
import { mount, type VueWrapper } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import BulkProjectAssignModal from '../dialogs/log/BulkProjectAssignModal.vue';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import GridView from './GridView.vue';

const DATE = '2027-01-05';
const messages = () => useToasts().toasts.value.map(({ message }) => message);

let bridge: TestBridge<PageBridge>;
let statuses: SuggestedLog['status'][];

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  useToasts().toasts.value = [];
  statuses = ['pending', 'pending', 'pending'];
  bridge = createTestBridge({
    getCurrentAccountUuid: async () => 'a',
    getDayTimeline: async () => dayOf(statuses),
  });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

function dayOf(wanted: typeof statuses) {
  const day = makeDay(DATE, 'a', { sessions: 30, blocks: wanted.length });
  const suggestedLogs = day.suggestedLogs.map((log, index) => {
    const status = wanted[index] ?? 'pending';
    return { ...log, id: `${index}`, status, projectId: null };
  });
  return { ...day, suggestedLogs };
}

async function open(): Promise<VueWrapper> {
  const store = useTimeAssistantStore();
  store.setSelectedDate(DATE);
  await vi.waitFor(() => expect(store.suggestedLogs).not.toHaveLength(0));
  const { sessions, workBlocks, suggestedLogs, gaps } = store;
  return mount(GridView, {
    props: {
      ...{ sessions, workBlocks, suggestedLogs, gaps, calendarEvents: [], timelogs: [] },
      ...{ appInfoMap: {}, selectedDate: DATE, isToday: false, loading: false },
      trackingState: 'off',
    },
    attachTo: document.body,
  });
}

const button = (view: VueWrapper, name: string) =>
  view.findAll('button').find((one) => one.text() === name);

/** With the keyboard, as far as the last row. */
async function selectRows(view: VueWrapper): Promise<void> {
  const [first] = view.findAll('[data-row]');
  await first?.trigger('focusin');
  await first?.trigger('keydown', { key: 'a', ctrlKey: true });
}

it.each([
  [['1'], "Hid 2 of 3 suggestions; the rest couldn't be hidden."],
  [['0', '1', '2'], "Couldn't hide these suggestions."],
])('hides what it can, and says what it could not', async (refused, sentence) => {
  bridge.desktop.discardSuggestion.mockImplementation(async (id) => {
    if (refused.includes(id)) throw new Error('The disk is full');
  });
  const view = await open();
  await selectRows(view);
  await button(view, 'Hide')?.trigger('click');
  // Quick hands press twice.
  await button(view, 'Hide')?.trigger('click');
  await vi.waitFor(() => expect(messages()).toEqual([sentence]));
  expect(bridge.desktop.discardSuggestion.mock.calls.map(([id]) => id)).toEqual(['0', '1', '2']);
  await vi.waitFor(() => expect(view.get('[role="status"]').text()).toBe('Select all'));
});

it('gives a project to the selected rows that are still open', async () => {
  statuses = ['pending', 'discarded', 'pending'];
  const view = await open();
  await selectRows(view);
  await button(view, 'Assign project')?.trigger('click');
  const dialog = view.getComponent(BulkProjectAssignModal);
  const target = { projectId: 7, projectName: 'Website', taskId: null, taskName: null };
  dialog.vm.$emit('apply', { ...target, billable: true }, null);
  await vi.waitFor(() => expect(view.get('[role="status"]').text()).toBe('Select all'));
  const changed = bridge.desktop.updateSuggestion.mock.calls;
  expect(changed.map(([id, date, account]) => [id, date, account])).toEqual([
    ['0', DATE, 'a'],
    ['2', DATE, 'a'],
  ]);
});
