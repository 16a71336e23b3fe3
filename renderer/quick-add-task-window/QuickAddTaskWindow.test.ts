import type { ApiRequest } from '@common/requests/records';
import type { QuickAddTaskWindowData } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { switchableAccountsKey } from '@shared/kit/dialogs/switchable-accounts';
import { useAlert } from '@shared/page/useAlert';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import TagPicker from '@shared/tasks/fields/TagPicker.vue';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TaskPanels } from './panels/late-parts';
import QuickAddTaskWindow from './QuickAddTaskWindow.vue';

const PROJECTS = [1, 2].map((id) => ({ id, name: `Project ${id}` }));
const TASKLISTS = [3, 4].map((id) => ({ id, name: `List ${id}`, projectId: 1 }));

interface Surroundings {
  opening?: QuickAddTaskWindowData;
  taskType?: 'personal' | 'project';
  /** Called for each request; what it answers replaces the usual answer. */
  answer?: (path: string, request: ApiRequest) => unknown;
}

async function openWindow({ opening, taskType, answer }: Surroundings = {}) {
  const pinia = createPinia();
  setActivePinia(pinia);
  const posts: [path: string, body: Record<string, unknown>][] = [];
  const { desktop } = createTestBridge({
    dbEditAccount: async () => accountRecord('a'),
    async apiRequest(request: ApiRequest) {
      const { pathname } = new URL(request.url);
      if (request.body?.kind === 'json') {
        const body = JSON.parse(request.body.text) as Record<string, Record<string, unknown>>;
        posts.push([pathname, body['todo-item'] ?? body.task ?? {}]);
      }
      const own = await answer?.(pathname, request);
      if (own) return jsonReply(own);
      if (pathname.endsWith('/projects.json')) return jsonReply({ projects: PROJECTS });
      if (pathname.endsWith('/tasklists.json')) return jsonReply({ tasklists: TASKLISTS });
      return jsonReply(request.method === 'POST' ? { id: '70,71', affectedTasklistId: 9 } : {});
    },
  });
  const settings = useSettingsStore();
  settings.quickAddTaskType = taskType ?? 'personal';
  const accounts = useAccountStore();
  const [first, second] = [accountRecord('a'), accountRecord('b')];
  first.preferences = { quickAddLastProjectId: 1, quickAddTasklistByProject: { 1: 4 } };
  second.preferences = { quickAddLastProjectId: 2 };
  accounts.accounts = [first, second];
  accounts.setCurrentAccount(accounts.accounts[0], true);
  const page = mount(QuickAddTaskWindow, {
    props: { opening: opening ?? null },
    attachTo: document.body,
    global: { plugins: [pinia], provide: { [switchableAccountsKey as symbol]: accounts } },
  });
  await vi.waitFor(() => expect(page.findComponent(TaskPanels).exists()).toBe(true));
  await flushPromises();
  const press = async (key: string, options = {}) => {
    const target = document.activeElement ?? document.body;
    const event = new KeyboardEvent('keydown', {
      key,
      bubbles: true,
      cancelable: true,
      ...options,
    });
    target.dispatchEvent(event);
    await flushPromises();
  };
  return { page, press, posts, desktop, settings, name: page.get('[id$="askName"]') };
}

beforeEach(() => {
  vi.stubGlobal('requestIdleCallback', (act: () => void) => setTimeout(act));
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  useAlert().closeAlert();
  vi.restoreAllMocks();
});

it('asks before Escape loses what was entered, and only then', async () => {
  const { name, press, desktop } = await openWindow({ taskType: 'project' });
  await name.setValue('P');
  await press('Escape');
  expect(useAlert().alertState.title).toBe('Discard this task?');
  useAlert().handleCancel();
  await name.setValue('');
  expect(desktop.closeQuickAddTaskWindow).not.toHaveBeenCalled();
  await press('Escape');
  expect(desktop.closeQuickAddTaskWindow).toHaveBeenCalled();
});

it('goes to the list that was used last in the project', async () => {
  const { name, press, posts } = await openWindow({ taskType: 'project' });
  await name.setValue('Plan');
  await press('Enter', { ctrlKey: true });
  expect(posts).toEqual([['/tasklists/4/tasks.json', { content: 'Plan' }]]);
  await press('Enter', { ctrlKey: true });
  expect(posts, 'the window is about to close').toHaveLength(1);
});

it('has all of the project once the service answers again', async () => {
  let isOffline = true;
  const { page } = await openWindow({
    taskType: 'project',
    answer(path) {
      if (isOffline) throw new Error('net::ERR_INTERNET_DISCONNECTED');
      const customfields = [{ id: 5, name: 'Order number', type: 'text-short' }];
      return path.endsWith('/customfields.json') ? { customfields } : null;
    },
  });
  expect(page.text()).not.toContain('Custom Fields');
  isOffline = false;
  const retry = page.findAll('button').find((button) => button.text() === 'Retry');
  await retry?.trigger('click');
  await vi.waitFor(() => expect(page.text()).toContain('Custom Fields'));
});

it('is for the project that it was opened for, whatever the person chose last', async () => {
  const { page, settings } = await openWindow({ opening: { projectId: 2, accountUuid: 'a' } });
  expect(page.get('#projectSelect').text()).toContain('Project 2');
  expect(settings.quickAddTaskType).toBe('personal');
});

it('puts the subtasks beside their task, also when the lists come while it is sent', async () => {
  let giveLists = (): void => {};
  const lists = new Promise<void>((resolve) => (giveLists = resolve));
  const { press, posts } = await openWindow({
    opening: { taskName: 'Plan', subtasks: ['Call Ann'] },
    async answer(path, { method }) {
      if (path.endsWith('/tasklists.json')) await lists;
      if (method !== 'POST' || posts.length > 1) return null;
      giveLists();
      await flushPromises();
      return null;
    },
  });
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts).toHaveLength(2));
  expect(posts.map(([path]) => path)).toEqual([
    '/projects/1/tasks.json',
    '/tasklists/9/tasks.json',
  ]);
  expect(posts[1]?.[1]).toMatchObject({ content: 'Call Ann', parentTaskId: 70 });
});

it('keeps what was written on the way to another account, and nothing of the old one', async () => {
  const { page, name, press, posts } = await openWindow({ taskType: 'project' });
  await name.setValue('Plan');
  const tag = { id: 5, name: 'Urgent', color: null, projectId: 0 };
  page.findComponent(TagPicker).vm.$emit('update:modelValue', [tag]);
  await page.get('[aria-label^="Switch account"]').trigger('click');
  document.querySelectorAll<HTMLElement>('[role="menuitemradio"]')[1]?.click();
  await flushPromises();
  await press('Enter', { ctrlKey: true });
  expect(posts).toEqual([['/projects/2/tasks.json', { content: 'Plan' }]]);
});
