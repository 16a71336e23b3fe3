import type { ServiceTask } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
// The window loads it on demand, which can take longer here than a test waits.
import './preview/TaskPreview.vue';
import SelectTaskWindow from './SelectTaskWindow.vue';

const { alertState, closeAlert } = useAlert();
const tasks: ServiceTask[] = [
  { id: 1, content: 'Closed to you', canLogTime: false },
  { id: 2, content: 'Write', 'due-date': '20260105', 'project-name': 'Web' },
  { id: 3, content: 'Draw' },
];

/**
 * A window on a list of three tasks; `task` is what the service tells of a single one. Of several pages,
 * only the first comes.
 */
async function openWindow(task: object = {}, status = 200, pages = 1) {
  const answers: [string, object, number?][] = [
    ['/projects.json', { projects: [{ id: 7, name: 'Web' }] }],
    ['/tasklists.json', { tasklists: [{ id: 5, name: 'Phase 1' }] }],
    ['/5/tasks.json', { 'todo-items': tasks }],
    ['/tasks/', { 'todo-item': task }, status],
  ];
  const bridge = createTestBridge({
    async apiRequest({ url }) {
      if (url.includes('page=2')) await new Promise(() => {});
      const [, body, code] = answers.find(([path]) => url.includes(path)) ?? [];
      const reply = jsonReply(body, code);
      return { ...reply, headers: { ...reply.headers, 'x-pages': `${pages}` } };
    },
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const page = mount(SelectTaskWindow, {
    props: { request: { projectId: 7 } },
    attachTo: document.body,
  });
  await flushPromises();
  return { ...bridge, page, row: (name: string) => page.get(`[role="row"][title^="${name}"]`) };
}

const press = (key: string, more = {}) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more }));
const dialog = () => document.querySelector('.modal-overlay');

beforeEach(() => {
  setActivePinia(createPinia());
  localStorage.setItem('a_LTID', '5');
  vi.stubGlobal('requestIdleCallback', vi.fn());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  closeAlert();
  vi.restoreAllMocks();
});

it('hands over the selected task, and none that takes no time', async () => {
  const { page, row, desktop } = await openWindow();
  expect(row('Write').attributes('aria-selected')).toBe('true');
  expect(page.get('input').attributes('aria-activedescendant')).toBe(row('Write').attributes('id'));
  await page.get('input').setValue('closed');
  await row('Closed to you').trigger('click');
  await row('Closed to you').trigger('dblclick');
  press('Enter', { ctrlKey: true });
  expect(alertState.isVisible).toBe(false);
  await page.get('input').trigger('keydown', { key: 'Enter' });
  expect(alertState).toMatchObject({ message: 'No task selected.', tone: 'warning' });
  expect(desktop.selectTaskWindowResult).not.toHaveBeenCalled();

  closeAlert();
  await page.get('input').setValue('');
  await row('Write').trigger('click');
  press('Enter', { ctrlKey: true });
  expect(desktop.selectTaskWindowResult).toHaveBeenCalledExactlyOnceWith({
    ...tasks[1],
    accountUuid: 'a',
    startDate: '',
    dueDate: '2026-01-05',
    estimatedTime: '',
    logTimeBlocked: '',
  });
});

it('takes the only task with the typed letters, and lets one see the first of several', async () => {
  const { page, row, desktop } = await openWindow();
  const search = page.get('input');
  const enter = () => search.trigger('keydown', { key: 'Enter' });
  await search.setValue('closed');
  await search.setValue('r');
  await enter();
  expect(desktop.selectTaskWindowResult).not.toHaveBeenCalled();
  expect(row('Write').attributes('aria-selected')).toBe('true');
  await search.setValue('dra');
  await enter();
  const [[task] = []] = desktop.selectTaskWindowResult.mock.calls;
  expect(task).toMatchObject({ content: 'Draw' });
});

it('leaves the selection alone while the arrows choose a word that is being composed', async () => {
  const { page, row } = await openWindow();
  await page.get('input').trigger('keydown', { key: 'ArrowDown', isComposing: true });
  expect(row('Write').attributes('aria-selected')).toBe('true');
});

it('takes no task with the typed letters while others may still come', async () => {
  const { page, row, desktop } = await openWindow({}, 200, 2);
  const search = page.get('input');
  await search.setValue('dra');
  await search.trigger('keydown', { key: 'Enter' });
  expect(row('Draw').attributes('aria-selected')).toBe('true');
  expect(desktop.selectTaskWindowResult).not.toHaveBeenCalled();
  await search.trigger('keydown', { key: 'Enter' });
  expect(desktop.selectTaskWindowResult).toHaveBeenCalledOnce();
});

it('takes no task by the key that has opened the window, held or pressed twice', async () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  const { page, desktop } = await openWindow();
  const search = page.get('input');
  await search.trigger('keydown', { key: 'Enter' });
  now.mockReturnValue(500);
  const held = { key: 'Enter', repeat: true };
  await search.trigger('keydown', held);
  await page.get('[role="grid"]').trigger('keydown', held);
  expect(desktop.selectTaskWindowResult).not.toHaveBeenCalled();
  await search.trigger('keydown', { key: 'Enter' });
  expect(desktop.selectTaskWindowResult).toHaveBeenCalledOnce();
});

it('leaves the keyboard in the list of projects that was opened while it loaded', async () => {
  let answer = (): void => {};
  const loaded = new Promise<void>((resolve) => (answer = resolve));
  createTestBridge({
    apiRequest: () => loaded.then(() => jsonReply({ projects: [{ id: 7, name: 'Web' }] })),
  });
  useAccountStore().setCurrentAccount(accountRecord('new'), true);
  const page = mount(SelectTaskWindow, { props: { request: {} }, attachTo: document.body });
  await page.get('#projectIdSelTask').trigger('keydown', { key: 'w' });
  await flushPromises();
  const filter = document.querySelector('[placeholder="Filter…"]');
  expect(document.activeElement).toBe(filter);
  answer();
  await vi.waitFor(() => expect(document.querySelector('[role="option"]')).not.toBeNull());
  await flushPromises();
  expect(document.activeElement).toBe(filter);
  page.unmount();
});

it('previews a task over the window, whose selection stays', async () => {
  const { row, desktop } = await openWindow({ ...tasks[2], 'creator-lastname': 'Lin' });
  await row('Draw').get('button').trigger('click');
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('No description'));
  expect(dialog()?.textContent).toMatch(/Due date—.*Created byLin/);
  press('Escape');
  await flushPromises();
  expect(dialog()).toBeNull();
  expect(desktop.closeSelectTaskWindow).not.toHaveBeenCalled();
  expect(row('Write').attributes('aria-selected')).toBe('true');
});

it('closes a preview that cannot be read, and itself when the account changes', async () => {
  const { row, desktop } = await openWindow({}, 500);
  await row('Draw').get('button').trigger('click');
  await vi.waitFor(() => expect(alertState.message).toContain("Couldn't load the task details."));
  expect(dialog()).toBeNull();
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  expect(desktop.closeSelectTaskWindow).toHaveBeenCalledOnce();
});

it('goes to a created task only when nothing was chosen or typed since', async () => {
  const { page, row, emit, desktop } = await openWindow({ 'project-id': 8 });
  const answer = desktop.apiRequest.getMockImplementation();
  let tell = (): void => {};
  desktop.apiRequest.mockImplementation(async (request) => {
    if (request.url.includes('/tasks/')) await new Promise<void>((resolve) => (tell = resolve));
    return answer?.(request) ?? jsonReply({});
  });
  const projectAfter = async (doMeanwhile: () => Promise<unknown>) => {
    emit('quick-add-task-created', { id: 9, accountUuid: 'a' });
    await flushPromises();
    await doMeanwhile();
    tell();
    await flushPromises();
    return page.get('#projectIdSelTask').text();
  };
  expect(await projectAfter(() => row('Draw').trigger('click'))).toBe('Web');
  expect(await projectAfter(() => page.get('input').setValue('dra'))).toBe('Web');
  expect(row('Draw').attributes('aria-selected')).toBe('true');
  expect(await projectAfter(() => Promise.resolve())).not.toBe('Web');
});
