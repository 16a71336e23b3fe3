import type { ApiRequest } from '@common/requests/records';
import type { QuickAddTaskWindowData } from '@common/tasks/records';
import { newSubtaskDraft } from '@common/tasks/subtasks';
import { useAccountStore } from '@shared/accounts/account-store';
import { switchableAccountsKey } from '@shared/kit/dialogs/switchable-accounts';
import ProjectPicker from '@shared/kit/pickers/ProjectPicker.vue';
import { pause } from '@shared/page/pause';
import { useAlert } from '@shared/page/useAlert';
import { loadDrafts } from '@shared/page/useKeptDraft';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import StatusPicker from './fields/StatusPicker.vue';
import TagPicker from './fields/TagPicker.vue';
import { TaskPanels } from './panels/late-parts';
import QuickAddTaskWindow from './QuickAddTaskWindow.vue';
import SubtaskList from './subtasks/SubtaskList.vue';
import { beginningOf } from './useQuickAddTask';

const PROJECTS = [1, 2].map((id) => ({ id, name: `Project ${id}` }));
const TASKLISTS = [3, 4].map((id) => ({ id, name: `List ${id}`, projectId: 1 }));

interface Surroundings {
  opening?: QuickAddTaskWindowData;
  /** What the disk has of earlier windows. */
  kept?: string | null;
  taskType?: 'personal' | 'project';
  /** Answers whether the disk has the task in progress. */
  keep?: (task: string | null) => Promise<boolean>;
  /** Called for each request; what it answers replaces the usual answer. */
  answer?: (path: string, request: ApiRequest) => unknown;
  /** With the name alone: the rest of the window is still to come. */
  isEarly?: boolean;
}

const onDisk = (...tasks: object[]) => JSON.stringify(tasks.map((task) => JSON.stringify(task)));

async function openWindow({
  opening,
  kept = null,
  taskType,
  keep,
  answer,
  isEarly = false,
}: Surroundings = {}) {
  const pinia = createPinia();
  setActivePinia(pinia);
  const posts: [path: string, body: Record<string, unknown>][] = [];
  const { desktop, emit } = createTestBridge({
    dbEditAccount: async () => accountRecord('a'),
    getKeptDraft: async () => kept,
    keepDraft: async (_name, task) => (keep ? keep(task) : true),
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
    props: beginningOf(opening ?? null, await loadDrafts('quickAddTask')),
    attachTo: document.body,
    global: { plugins: [pinia], provide: { [switchableAccountsKey as symbol]: accounts } },
  });
  await vi.waitFor(() => expect(page.findComponent(TaskPanels).exists()).toBe(!isEarly));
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
  return { page, press, posts, desktop, emit, settings, name: page.get('[id$="askName"]') };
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
  for (const [key, options] of [['Escape'], ['w', { ctrlKey: true }]] as const) {
    await press(key, options);
    expect(useAlert().alertState.title).toBe('Discard this task?');
    useAlert().handleCancel();
    await flushPromises();
  }
  await name.setValue('');
  expect(desktop.closeQuickAddTaskWindow).not.toHaveBeenCalled();
  await press('Escape');
  expect(desktop.closeQuickAddTaskWindow).toHaveBeenCalled();
});

it('names the project of a kept task offline, and reads the rest once the service answers', async () => {
  let disk: string | null = null;
  const before = await openWindow({
    taskType: 'project',
    keep: async (task) => {
      disk = task;
      return true;
    },
    answer: (path) =>
      path.endsWith('/projects.json') ? { projects: [{ id: 1, name: 'House for Ann' }] } : null,
  });
  await before.name.setValue('Plan');
  before.page.unmount();

  let isOffline = true;
  const { page, press, posts, settings } = await openWindow({
    kept: disk,
    answer() {
      if (isOffline) throw new Error('net::ERR_INTERNET_DISCONNECTED');
      return null;
    },
  });
  expect(page.get('#projectSelect').text()).toBe('House for Ann');
  expect(page.text()).toContain("projects couldn't be loaded");
  settings.quickAddCreateAnother = true;
  isOffline = false;
  await press('Enter', { ctrlKey: true });
  expect(posts).toEqual([['/tasklists/4/tasks.json', { content: 'Plan' }]]);
  await vi.waitFor(() => expect(page.text()).not.toContain("projects couldn't be loaded"));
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
  expect(page.get('#tasklistSelect').text()).toBe('List 4');
});

it('is for the project that it was opened for, whatever the person chose last', async () => {
  const { page, settings } = await openWindow({ opening: { projectId: 2, accountUuid: 'a' } });
  expect(page.get('#projectSelect').text()).toContain('Project 2');
  expect(settings.quickAddTaskType).toBe('personal');
});

describe('open for one project, and asked for a task in another', () => {
  const opening = { projectId: 1, accountUuid: 'a' };
  const other = { projectId: 2, accountUuid: 'b' };

  it('goes there, unless somebody has written something', async () => {
    const { page, name, emit } = await openWindow({ opening });
    const shownProject = () => page.get('#projectSelect').text();
    emit('quick-add-task-asked', other);
    await flushPromises();
    expect(shownProject()).toBe('Project 2');
    expect(useAccountStore().currentAccount?.uuid).toBe('b');
    expect(document.activeElement).toBe(name.element);
    await name.setValue('Plan');
    emit('quick-add-task-asked', opening);
    await flushPromises();
    expect(shownProject()).toBe('Project 2');
  });

  it('stays where it is when the account of the other project is gone', async () => {
    const { page, emit } = await openWindow({ opening });
    emit('quick-add-task-asked', { projectId: 2, accountUuid: 'gone' });
    await flushPromises();
    expect(page.get('#projectSelect').text()).toBe('Project 1');
  });

  it('goes there with the next task while it sends one', async () => {
    let answer = (): void => {};
    const { page, name, press, posts, emit } = await openWindow({
      opening,
      async answer(_path, { method }) {
        if (method === 'POST') await new Promise<void>((resolve) => (answer = resolve));
        return null;
      },
    });
    await name.setValue('First');
    await press('Enter', { ctrlKey: true });
    emit('quick-add-task-asked', other);
    await flushPromises();
    await page.get('input[aria-label="Name of the next task"]').setValue('Second');
    answer();
    await vi.waitFor(() => expect((name.element as HTMLInputElement).value).toBe('Second'));
    await press('Enter', { ctrlKey: true });
    await vi.waitFor(() => expect(posts).toHaveLength(2));
    expect(posts.map(([path]) => path)).toEqual([
      '/tasklists/4/tasks.json',
      '/projects/2/tasks.json',
    ]);
  });
});

it('leaves the people of a project behind that it comes back without', async () => {
  const opening = { projectId: 1, accountUuid: 'a' };
  const { page, name, press, posts } = await openWindow({ opening });
  await name.setValue('Plan');
  page.getComponent(ProjectPicker).vm.$emit('change', '2');
  const list = page.getComponent(SubtaskList);
  const row = newSubtaskDraft('Call', { assignees: [{ type: 'user', id: 6 }] });
  list.vm.$emit('update:rows', [row]);
  for (const type of [0, 1]) await page.findAll('input[type=radio]')[type]?.setValue(true);
  await flushPromises();
  expect(page.get('#projectSelect').text()).toBe('Project 1');
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts).toHaveLength(2));
  expect(posts[1]?.[1]).not.toHaveProperty('responsible-party-id');
});

it('adds suggested subtasks in front of the empty one that somebody is in', async () => {
  const { page, name } = await openWindow({ taskType: 'project' });
  const list = page.getComponent(SubtaskList);
  list.vm.addRowAt(0);
  await flushPromises();
  const field = document.activeElement;
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView');
  field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  list.vm.appendLines(['Call', 'Draw']);
  await flushPromises();
  const contents = () => list.props('rows').map(({ content }) => content);
  expect(contents()).toEqual(['Call', 'Draw', '']);
  expect(document.activeElement).toBe(field);
  expect(scroll).not.toHaveBeenCalled();
  window.dispatchEvent(new Event('pointerdown'));
  (name.element as HTMLInputElement).focus();
  list.vm.appendLines(['Build']);
  await flushPromises();
  expect(contents()).toEqual(['Call', 'Draw', 'Build']);
  expect(scroll).toHaveBeenCalledOnce();
});

it('creates no task without the estimate that is being typed', async () => {
  const { page, name, press, posts } = await openWindow();
  await name.setValue('Plan');
  await page.get('#personalEstimatedTime').trigger('click');
  const estimate = document.querySelector<HTMLInputElement>('[placeholder="1h"]');
  for (const [text, sent] of [
    ['soon', []],
    ['2h', [['/me/personaltasks.json', { name: 'Plan', estimatedMinutes: 120 }]]],
  ] as const) {
    if (estimate) estimate.value = text;
    estimate?.dispatchEvent(new Event('input'));
    estimate?.focus();
    await press('Enter', { ctrlKey: true });
    expect(posts).toEqual(sent);
  }
});

it('creates no task without the lines that were pasted before their list was there', async () => {
  const { name, press, posts } = await openWindow({ taskType: 'project', isEarly: true });
  const clipboardData = { files: [], getData: () => 'Plan\n- Call Ann' };
  name.element.dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts).toHaveLength(2));
  expect(posts.map(([, { content }]) => content)).toEqual(['Plan', 'Call Ann']);
});

it('puts the subtasks beside their task, also when no lists of the project came', async () => {
  const { press, posts } = await openWindow({
    opening: { taskName: 'Plan', subtasks: ['Call Ann'] },
    answer(path, { method }) {
      if (method === 'GET' && !path.endsWith('/projects.json')) throw new Error('broken');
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

it('asks for a field that became required only where the subtask is still to come', async () => {
  let required = false;
  const { page, press } = await openWindow({
    opening: { taskName: 'Plan', subtasks: ['Call Ann', 'Call Bob'] },
    answer(path, { body }) {
      if (path.endsWith('/customfields.json')) {
        return { customfields: [{ id: 5, name: 'Order number', type: 'text-short', required }] };
      }
      if (body?.kind !== 'json' || !body.text.includes('Call Bob')) return null;
      required = true;
      throw new Error('net::ERR_CONNECTION_REFUSED');
    },
  });
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(page.text()).toContain("1 subtask wasn't"));
  await press('Enter', { ctrlKey: true });
  const problems = () => page.findAll('[role=alert]').map((line) => line.text());
  const refusal = expect.stringContaining("You're offline");
  await vi.waitFor(() => expect(problems()).toEqual([refusal, 'Required.']));
  expect(page.find('[aria-label="1 to fix"]').exists()).toBe(false);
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

it('sends no second task while somebody clicks on and on over a lost answer', async () => {
  const { page, name, press, posts } = await openWindow({
    answer(_path, { method }) {
      if (method === 'POST') throw new Error('net::ERR_CONNECTION_RESET');
      return null;
    },
  });
  await name.setValue('Plan');
  await press('Enter', { ctrlKey: true });
  const button = page.findAll('button').at(-1);
  expect(button?.text()).toBe('Create again anyway');
  // A click beside the message takes it away, and the next ones meet the button.
  useAlert().handleCancel();
  await flushPromises();
  const start = performance.now();
  const clock = vi.spyOn(performance, 'now');
  for (const later of [100, 900, 1700]) {
    clock.mockReturnValue(start + later);
    await button?.trigger('click');
  }
  await flushPromises();
  expect(posts).toHaveLength(1);
  clock.mockReturnValue(start + 2800);
  await button?.trigger('click');
  await flushPromises();
  expect(posts).toHaveLength(2);
});

describe('a task that is asked for before the window knows its project', () => {
  const TEMPLATE = { task: { priority: 'high' } };

  /** Gives the next answer of the service, with all that follows from it. */
  function slowSite(own: (path: string) => unknown = () => null) {
    const waiting: (() => void)[] = [];
    return {
      async answer(path: string, { method }: ApiRequest) {
        if (method === 'GET') await new Promise<void>((resolve) => waiting.push(resolve));
        if (path.endsWith('/tasklists/4.json')) return { tasklist: { defaultTaskId: 8 } };
        return own(path) ?? (path.endsWith('/tasks/8.json') ? TEMPLATE : null);
      },
      async giveAll() {
        while (waiting.length) {
          waiting.shift()?.();
          await flushPromises();
        }
      },
    };
  }

  it.each([
    ['goes to its list, with what the template says', ['Plan'], ['Plan']],
    ['is left alone while somebody goes on writing', ['Plan', 'Plan the party'], []],
    ['goes once, as it was last asked for', ['Plan', 'Plan the party', 'Plan it'], ['Plan it']],
  ])('%s', async (_what, names, sent) => {
    const { answer, giveAll } = slowSite();
    const { name, press, posts } = await openWindow({ taskType: 'project', answer });
    for (const [index, text] of names.entries()) {
      await name.setValue(text);
      if (index !== 1) await press('Enter', { ctrlKey: true });
    }
    expect(posts).toEqual([]);
    await giveAll();
    const task = { priority: 'high' };
    expect(posts).toEqual(sent.map((content) => ['/tasklists/4/tasks.json', { content, ...task }]));
  });

  it('stays unsent when the person closes the window first', async () => {
    const { answer, giveAll } = slowSite();
    const { page, name, press, posts } = await openWindow({ taskType: 'project', answer });
    await name.setValue('Plan');
    await press('Enter', { ctrlKey: true });
    const cancel = page.findAll('button').find((button) => button.text() === 'Cancel');
    await cancel?.trigger('click');
    // The window takes a moment to go.
    await giveAll();
    expect(posts).toEqual([]);
  });

  it('leaves the keyboard to the next task where another one is to follow', async () => {
    const { answer, giveAll } = slowSite();
    const { page, name, press, posts } = await openWindow({ taskType: 'project', answer });
    useSettingsStore().quickAddCreateAnother = true;
    await name.setValue('First');
    await press('Enter', { ctrlKey: true });
    const next = page.get('input[aria-label="Name of the next task"]');
    expect(document.activeElement).toBe(next.element);
    await next.setValue('Second');
    await press('Enter', { ctrlKey: true });
    await giveAll();
    await vi.waitFor(() => expect(posts).toHaveLength(2));
    expect(posts.map(([, { content }]) => content)).toEqual(['First', 'Second']);
    await vi.waitFor(() => expect(document.activeElement).toBe(name.element));
  });

  it('goes to no project that the window can’t name', async () => {
    const { answer, giveAll } = slowSite((path) =>
      path.endsWith('/projects.json') ? { projects: PROJECTS.slice(1) } : null,
    );
    const { page, name, press, posts } = await openWindow({ taskType: 'project', answer });
    await name.setValue('Plan');
    await press('Enter', { ctrlKey: true });
    await giveAll();
    await press('Enter', { ctrlKey: true });
    expect(posts).toEqual([]);
    expect(page.get('#projectSelect').text()).toBe('Select a project...');
  });

  it('goes to the project that the window was opened for, which it names by itself', async () => {
    const { answer, giveAll } = slowSite((path) =>
      path.endsWith('/projects/5.json') ? { project: { id: 5, name: 'Far away' } } : null,
    );
    const opening = { projectId: 5, accountUuid: 'a' };
    const { page, name, press, posts } = await openWindow({ opening, answer });
    await name.setValue('Plan');
    await press('Enter', { ctrlKey: true });
    await giveAll();
    expect(posts).toEqual([['/projects/5/tasks.json', { content: 'Plan' }]]);
    expect(page.get('#projectSelect').text()).toBe('Far away');
  });

  it('knows whom its subtasks name', async () => {
    const { answer, giveAll } = slowSite((path) =>
      path.endsWith('/available.json')
        ? {
            available: [{ id: 6, type: 'users' }],
            included: { users: { 6: { id: 6, firstName: 'Ann' } } },
          }
        : null,
    );
    const opening = { taskName: 'Plan', subtasks: ['Call @ann'] };
    const { press, posts } = await openWindow({ opening, answer });
    await press('Enter', { ctrlKey: true });
    await giveAll();
    await vi.waitFor(() => expect(posts).toHaveLength(2));
    expect(posts[1]?.[1]).toMatchObject({ content: 'Call', 'responsible-party-id': '6' });
  });
});

it('begins the next tasks with what is typed while one is sent', async () => {
  const answers: (() => void)[] = [];
  const { page, name, press, posts } = await openWindow({
    async answer(_path, { method }) {
      if (method === 'POST') await new Promise<void>((resolve) => answers.push(resolve));
      return null;
    },
  });
  useSettingsStore().quickAddCreateAnother = true;
  await name.setValue('First');
  await press('Enter', { ctrlKey: true });
  await press('Enter', { ctrlKey: true });
  const typeOn = async (text: string) => {
    const next = page.get('input[aria-label="Name of the next task"]');
    expect(document.activeElement).toBe(next.element);
    await next.setValue(text);
  };
  await typeOn('Second');
  await press('Enter', { ctrlKey: true });
  await typeOn('Thi');
  expect(page.text()).toContain('Next: Second, Thi');
  for (const count of [1, 2]) {
    await vi.waitFor(() => expect(answers).toHaveLength(count));
    answers.at(-1)?.();
  }
  await vi.waitFor(() => expect((name.element as HTMLInputElement).value).toBe('Thi'));
  expect(posts.map(([, task]) => task.name)).toEqual(['First', 'Second']);
  expect(document.activeElement).toBe(name.element);
});

it('leaves the keyboard where a word is being composed for the next task', async () => {
  let answer = (): void => {};
  const { name, page, press } = await openWindow({
    async answer(_path, { method }) {
      if (method === 'POST') await new Promise<void>((resolve) => (answer = resolve));
      return null;
    },
  });
  useSettingsStore().quickAddCreateAnother = true;
  await name.setValue('First');
  await press('Enter', { ctrlKey: true });
  const next = page.get<HTMLInputElement>('input[aria-label="Name of the next task"]');
  await next.trigger('keydown', { key: 'Process' });
  await next.trigger('compositionstart');
  answer();
  await pause(50);
  expect(document.activeElement).toBe(next.element);
  next.element.value = '次';
  await next.trigger('compositionend');
  await vi.waitFor(() => expect(document.activeElement).toBe(name.element));
  expect((name.element as HTMLInputElement).value).toBe('次');
});

it('makes subtasks of the lines that are pasted while a task is sent', async () => {
  let answer = (): void => {};
  const { name, page, press, posts } = await openWindow({
    taskType: 'project',
    async answer(_path, { method }) {
      if (method === 'POST' && !posts[1]) await new Promise<void>((resolve) => (answer = resolve));
      return null;
    },
  });
  useSettingsStore().quickAddCreateAnother = true;
  await name.setValue('First');
  await press('Enter', { ctrlKey: true });
  const next = page.get('input[aria-label="Name of the next task"]');
  const clipboardData = { files: [], getData: () => 'Second\n- Call Ann\n- Call Bob' };
  next.element.dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
  await press('Enter', { ctrlKey: true });
  expect(page.text()).toContain('Next: Second');
  answer();
  await vi.waitFor(() => expect(posts).toHaveLength(4));
  expect(posts.map(([, { content }]) => content)).toEqual([
    ...['First', 'Second', 'Call Ann', 'Call Bob'],
  ]);
});

it('says that a personal task leaves its subtasks behind', async () => {
  const opening = { taskName: 'Plan', subtasks: ['Call Ann'] };
  const { page } = await openWindow({ opening });
  expect(page.text()).not.toContain("can't have subtasks");
  await page.findAll('input[type=radio]')[0]?.setValue(true);
  expect(page.text()).toContain("your 1 subtask won't");
});

it('is a new window for who asks for one while the task is sent', async () => {
  let answer = (): void => {};
  const { name, page, press, emit, desktop } = await openWindow({
    async answer(_path, { method }) {
      if (method === 'POST') await new Promise<void>((resolve) => (answer = resolve));
      return null;
    },
  });
  await name.setValue('First');
  page.getComponent(StatusPicker).vm.$emit('update:modelValue', 'high');
  await press('Enter', { ctrlKey: true });
  emit('quick-add-task-asked', null);
  await flushPromises();
  expect(page.find('input[aria-label="Name of the next task"]').exists()).toBe(true);
  answer();
  await vi.waitFor(() => expect(page.text()).toContain('Created "First"'));
  expect(desktop.openQuickAddTaskWindow).not.toHaveBeenCalled();
  expect(page.getComponent(StatusPicker).props('modelValue')).toBe('');
  expect(desktop.closeQuickAddTaskWindow).not.toHaveBeenCalled();
  await page
    .findAll('button')
    .find((button) => button.text() === 'Cancel')
    ?.trigger('click');
  emit('quick-add-task-asked', null);
  expect(desktop.openQuickAddTaskWindow).toHaveBeenCalledOnce();
});

it('is that also for the window after the next one', async () => {
  const answers: (() => void)[] = [];
  const { name, page, press, emit, posts, desktop } = await openWindow({
    async answer(_path, { method }) {
      if (method === 'POST') await new Promise<void>((resolve) => answers.push(resolve));
      return null;
    },
  });
  const next = () => page.get('input[aria-label="Name of the next task"]');
  await name.setValue('First');
  await press('Enter', { ctrlKey: true });
  emit('quick-add-task-asked', null);
  await flushPromises();
  await next().setValue('Second');
  await press('Enter', { ctrlKey: true });
  emit('quick-add-task-asked', null);
  answers.shift()?.();
  await vi.waitFor(() => expect(posts).toHaveLength(2));
  await next().setValue('Thi');
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers.shift()?.();
  await vi.waitFor(() => expect((name.element as HTMLInputElement).value).toBe('Thi'));
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers.shift()?.();
  await vi.waitFor(() => expect(desktop.closeQuickAddTaskWindow).toHaveBeenCalled());
  expect(posts.map(([, task]) => task.name)).toEqual(['First', 'Second', 'Thi']);
});

it.each([
  ['the task', 1, 'may have been saved', ['Plan', 'Call Ann', 'Call Bob']],
  ['a subtask', 2, "1 subtask wasn't: retry, or remove it. 1 got no answer", ['Call Bob']],
])('goes on after an app that ended while it sent %s', async (_what, lost, notice, missing) => {
  let disk: string | null = null;
  let kept: string | null = null;
  const before = await openWindow({
    opening: { taskName: 'Plan', subtasks: ['Call Ann', 'Call Bob'] },
    async keep(task) {
      await new Promise((resolve) => setTimeout(resolve, 5));
      disk = task;
      return true;
    },
    answer(_path, { method }) {
      if (method !== 'POST' || before.posts.length !== lost) return null;
      kept = disk;
      return new Promise(() => {});
    },
  });
  await before.press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(before.posts).toHaveLength(lost));
  before.page.unmount();

  const { page, press, posts } = await openWindow({ kept });
  expect(page.text()).toContain(notice);
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts.map(([, { content }]) => content)).toEqual(missing));
});

it('sends a subtask that a window left with its fields, also when they are still read', async () => {
  const missing = { content: 'Call Ann', status: 'failed', customFieldValues: { 5: 'A-17' } };
  const form = { taskType: 'project', name: 'Plan', projectId: '1', subtasks: [missing] };
  const createdTask = { taskId: 70, taskName: 'Plan', projectId: '1' };
  let readFields = (): void => {};
  const { press, posts } = await openWindow({
    kept: onDisk({ accountUuid: 'a', form, createdTask }),
    async answer(path) {
      if (!path.endsWith('/customfields.json')) return null;
      await new Promise<void>((resolve) => (readFields = resolve));
      return { customfields: [{ id: 5, name: 'Order number', type: 'text-short' }] };
    },
  });
  await press('Enter', { ctrlKey: true });
  readFields();
  await vi.waitFor(() => expect(posts).toHaveLength(1));
  const customFields = [{ customFieldId: 5, value: 'A-17' }];
  expect(posts[0]?.[1]).toMatchObject({ content: 'Call Ann', parentTaskId: 70, customFields });
});

it('begins anew after a window that ended when its task was complete', async () => {
  const form = { name: 'Plan', subtasks: [{ content: 'Call Ann', status: 'created' }] };
  const createdTask = { taskId: 70, taskName: 'Plan' };
  const kept = onDisk({ accountUuid: 'a', form, createdTask, nextNames: ['Draw', 'Build'] });
  const { page, name, press, posts } = await openWindow({ kept });
  const shownName = () => (name.element as HTMLInputElement).value;
  expect(shownName()).toBe('Draw');
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(shownName()).toBe('Build'));
  expect(posts).toHaveLength(1);
  expect(page.text()).toContain('Created "Draw"');
});

it('tells what a window that ended took with it', async () => {
  const form = { name: 'Plan', description: 'See ![map](blob:file/1)' };
  const { page } = await openWindow({
    kept: onDisk({ accountUuid: 'a', form, fileNames: ['a.pdf'] }),
  });
  expect(page.text()).toMatch(/add the image again\. Attach "a\.pdf" again\./);
});

it('gives up a task, but none of those that were typed after it', async () => {
  const form = { name: 'Plan', taskType: 'personal' };
  const kept = onDisk({ accountUuid: 'a', form, isUncertain: true, nextNames: ['Draw', 'Build'] });
  const { page, name, posts, desktop } = await openWindow({ kept });
  const button = (text: string) => page.findAll('button').find((one) => one.text() === text);
  const shownName = () => (name.element as HTMLInputElement).value;
  for (const next of ['Draw', 'Build']) {
    await button('Cancel')?.trigger('click');
    await vi.waitFor(() => expect(shownName()).toBe(next));
  }
  expect(page.text()).not.toContain('may have been saved');
  expect(button('Create task')).toBeDefined();
  await button('Cancel')?.trigger('click');
  expect(desktop.closeQuickAddTaskWindow).toHaveBeenCalled();
  expect(posts).toEqual([]);
});

it('keeps the subtasks that were missing when the account of their task is gone', async () => {
  const subtasks = [
    { content: 'Call Ann', status: 'created' },
    { content: 'Call Bob', status: 'failed', notSent: true },
  ];
  const form = { name: 'Plan', taskType: 'project', projectId: '8', subtasks };
  const kept = onDisk({ accountUuid: 'gone', form, createdTask: { taskId: 70 } });
  const { page, press, posts } = await openWindow({ kept });
  expect(page.text()).toContain('has been removed');
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts).toHaveLength(2));
  expect(posts.map(([, { content }]) => content)).toEqual(['Plan', 'Call Bob']);
});

it('says that the disk refuses the task, until it takes it', async () => {
  let isFull = true;
  const { page, name } = await openWindow({ keep: async () => !isFull });
  await name.setValue('Plan');
  const retry = () => page.findAll('button').find((button) => button.text().includes('retry'));
  await vi.waitFor(() => expect(retry()).toBeDefined());
  isFull = false;
  await retry()?.trigger('click');
  await vi.waitFor(() => expect(retry()).toBeUndefined());
});

describe('action items and a task that was kept without a name', () => {
  const kept = onDisk({ form: { name: '', description: 'By Friday' } });
  const opening = { taskName: 'Plan', subtasks: ['Call Ann'] };

  it('leaves the task to the next window when this one opens for them', async () => {
    let disk: string | null = kept;
    const keep = async (task: string | null) => {
      disk = task;
      return true;
    };
    const { name, page } = await openWindow({ kept, opening, keep });
    expect((name.element as HTMLInputElement).value).toBe('Plan');
    await vi.waitFor(() => expect(disk).toMatch(/Plan.*By Friday/));
    const cancel = page.findAll('button').find((button) => button.text() === 'Cancel');
    await cancel?.trigger('click');
    expect(disk).toBe(kept);
  });

  it('goes to the account whose notes they are from', async () => {
    const { press, emit, posts } = await openWindow({ taskType: 'project' });
    emit('quick-add-task-draft', { ...opening, accountUuid: 'b' });
    await vi.waitFor(() => expect(useAccountStore().currentAccount?.uuid).toBe('b'));
    await flushPromises();
    await press('Enter', { ctrlKey: true });
    await vi.waitFor(() => expect(posts).toHaveLength(2));
    expect(posts[0]).toEqual(['/projects/2/tasks.json', { content: 'Plan' }]);
  });

  it('takes none while the window goes on with the task', async () => {
    const { name, emit } = await openWindow({ kept });
    emit('quick-add-task-draft', opening);
    expect(useAlert().alertState.title).toBe('Finish this task first');
    expect((name.element as HTMLInputElement).value).toBe('');
  });
});

it('sends the task also when the disk never answers', async () => {
  const { name, press, posts } = await openWindow({ keep: () => new Promise(() => {}) });
  await name.setValue('Plan');
  await press('Enter', { ctrlKey: true });
  await vi.waitFor(() => expect(posts).toHaveLength(1), { timeout: 3000 });
});

it.each([
  ['nothing in it', {}, ''],
  ['nothing but a name', { name: 'Plan' }, 'Plan'],
  [
    'fields of other kinds',
    {
      ...{ name: 'Plan', taskType: 'project', startDate: 'soon', priority: 3, tags: [null] },
      ...{
        assignees: 'Ann',
        customFieldValues: null,
        subtasks: [null, { tags: {}, content: 'A' }],
      },
    },
    'Plan',
  ],
])('opens with what it can use of a kept form with %s', async (_what, form, taskName) => {
  const { name } = await openWindow({ kept: onDisk({ form }) });
  expect((name.element as HTMLInputElement).value).toBe(taskName);
});
