// @vitest-environment node
import { aiErrorMessage } from '@common/ai/errors';
import type { SelectTaskRequest } from '@common/tasks/records';
import { ACME } from '@dev/site/testing';
import { useAIStore } from '@shared/ai/ai-store';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { useTaskSearch } from './useTaskSearch';

const storage = new Map<string, string>();
const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 10_000 });

let page: PageOnSite;
let scope: EffectScope;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
  page = await openPageOnSite();
});
beforeEach(async () => {
  storage.clear();
  await page.begin();
  page.desktop.aiGetState.mockResolvedValue({ policy: 'on', enabled: true, accounts: {} });
  scope = effectScope();
});
afterEach(() => scope.stop());
afterAll(() => page.stop());

async function idOf(table: 'projects' | 'tasklists', name: string, projectId?: string) {
  const records = await page.control.records(ACME, table);
  const found = records.find(
    (one) =>
      one.name === name && (!projectId || ('projectId' in one && `${one.projectId}` === projectId)),
  );
  return `${found?.id}`;
}

async function remember(project: string, tasklist?: string): Promise<string> {
  const projectId = await idOf('projects', project);
  storage.set(`${page.account.uuid}_LPID`, projectId);
  if (tasklist) {
    storage.set(`${page.account.uuid}_LTID`, await idOf('tasklists', tasklist, projectId));
  }
  return projectId;
}

function open(request: SelectTaskRequest = {}) {
  const search = scope.run(() => useTaskSearch(page.account, request));
  if (!search) throw new Error('The scope has ended');
  void search.source.loadProjects();
  return search;
}

it.each([
  ['General tasks', 50, 'Inspect room 101'],
  ['Annex', 51, undefined],
])('opens the last list, %s, and selects the first of %i tasks: %s', async (list, count, first) => {
  await remember('Room Inspection', list);
  const { source, listed, selected } = open();
  await soon(() => source.pagesLoaded.value).toBeGreaterThan(0);
  expect(listed.value).toHaveLength(count);
  expect(selected.value?.content).toBe(first);
});

it('shows the first page while the next is on its way, and keeps what was typed meanwhile', async () => {
  await remember('Room Inspection', 'Annex');
  const next = { path: '*/tasks.json', query: { page: '2' } };
  const held = await page.control.fault({ ...next, fault: { instead: 'hold' } });
  const { listed, text, source } = open();
  text.value = 'ROOM 15';
  await soon(() => listed.value.length).toBe(1);
  await page.control.waitForRequests(next);
  await held.remove();
  await soon(() => listed.value.length).toBe(2);
  expect(source.isLoadingTasks.value).toBe(false);
});

it('lists nothing of a project that was left before it answered', async () => {
  await remember('Room Inspection', 'Annex');
  const tasks = { path: '*/tasks.json' };
  const held = await page.control.fault({ ...tasks, times: 1, fault: { instead: 'hold' } });
  const { listed, source, pickProject, emptyText } = open();
  await page.control.waitForRequests(tasks);
  pickProject(await idOf('projects', 'Everyday Work'));
  await soon(() => source.tasklists.value.length).toBe(1);
  await held.remove();
  await source.loadTasklists();
  expect(listed.value).toEqual([]);
  expect(emptyText.value).toContain('Choose a task list to see its tasks');
});

it.each([
  ['not the last project when it takes no time', 'Board Papers', {}, ''],
  ['not the last project when it is archived', 'Old Brochure 2019', {}, ''],
  [
    'the project that the words name',
    'Board Papers',
    { searchText: 'everyday work audit' },
    'Everyday Work',
  ],
  ['the last project else', 'Shared Inbox', { searchText: 'audit' }, 'Shared Inbox'],
])('opens %s', async (_which, last, request, expected) => {
  await remember(last);
  // A site that leaves the choice to its clients.
  const ignoreQuery = ['onlyProjectsThatCanLogTime'];
  await page.control.fault({ path: '*/projects.json', fault: { ignoreQuery } });
  const { source, filter } = open(request);
  await soon(() => source.projects.length).toBeGreaterThan(0);
  expect(source.projectId.value).toBe(expected && (await idOf('projects', expected)));
  expect(filter.value.keywords).toEqual('searchText' in request ? ['audit'] : []);
});

it('goes to a task that was created elsewhere, unless the person selects another meanwhile', async () => {
  await remember('Shared Inbox');
  const { source, selected, showTask, select, listed } = open();
  await soon(() => source.projectId.value).not.toBe('');
  const tasks = await page.control.records(ACME, 'tasks');
  const created = (name: string) => {
    const task = tasks.find((one) => one.name === name);
    storage.set(`${page.account.uuid}_LTID`, `${task?.tasklistId}`);
    showTask({
      id: task?.id ?? 0,
      'project-id': task?.projectId,
      'todo-list-id': task?.tasklistId,
    });
  };
  created('Confirm the venue');
  await soon(() => selected.value?.content).toBe('Confirm the venue');

  const next = { path: '*/tasks.json', query: { page: '2' } };
  const held = await page.control.fault({ ...next, fault: { instead: 'hold' } });
  created('Inspect room 151');
  await soon(() => listed.value.length).toBe(50);
  await page.control.waitForRequests(next);
  const [, second] = listed.value;
  if (second) select(second);
  await held.remove();
  await soon(() => listed.value.length).toBe(51);
  expect(selected.value).toBe(second);
});

it('shows a task that was created here, whatever was searched before', async () => {
  await remember('Everyday Work', 'General tasks');
  const { source, selected, listed, filter, showTask } = open({ searchText: 'auditor' });
  await soon(() => source.pagesLoaded.value).toBe(1);
  expect(listed.value.map(({ content }) => content)).toEqual(['Answer the auditor']);
  const tasks = await page.control.records(ACME, 'tasks');
  const task = tasks.find(({ name }) => name === 'Plan the week');
  showTask({
    id: task?.id ?? 0,
    'project-id': task?.projectId,
    'todo-list-id': task?.tasklistId,
  });
  await soon(() => selected.value?.content).toBe('Plan the week');
  expect(listed.value).toContain(selected.value);
  expect(filter.value.keywords).toEqual([]);
});

it('lists what the AI found in the project, in the wanted state', async () => {
  await remember('Everyday Work');
  const { ask, source, listed, pickStatus, pickProject, emptyText } = open();
  await soon(() => source.tasklists.value.length).toBe(1);
  ask.question.value = 'the contract or the auditor';
  await ask.ask();
  expect(ask.error.value).toBe('');
  expect(listed.value.map(({ content }) => content)).toEqual(['Answer the auditor']);
  pickStatus('completed');
  expect(listed.value).toEqual([]);
  expect(emptyText.value).toContain('The AI found no matching tasks.');
  await ask.ask();
  expect(listed.value.map(({ content }) => content)).toEqual(['Send the signed contract']);

  pickStatus('active');
  ask.question.value = 'the completed contract';
  await ask.ask();
  expect(listed.value.map(({ content }) => content)).toEqual(['Send the signed contract']);

  const late = ask.ask();
  pickProject('');
  await late;
  expect(ask.isAsking.value).toBe(false);
  expect(emptyText.value).toBe('Choose a project to see its tasks.');
});

it('shows why the AI refused, also where that ends it, until something is typed', async () => {
  const { ask, text } = open();
  const state = { policy: 'on', enabled: false, accounts: {} } as const;
  page.desktop.aiReport.mockImplementation(async () => {
    useAIStore().applyState(state);
    return true;
  });
  await soon(() => ask.aiAvailable.value).toBe(true);
  await page.control.fault({ path: '*write-with-ai', fault: { answer: { status: 403 } } });
  ask.toggle();
  ask.question.value = 'the auditor';
  await ask.ask();
  expect(ask.aiAvailable.value).toBe(false);
  expect([ask.isAskMode.value, ask.error.value]).toEqual([true, aiErrorMessage('not-on-plan')]);
  text.value = 'auditor';
  await soon(() => ask.isAskMode.value).toBe(false);
});

it('searches for the words that were asked last, whatever becomes of those before', async () => {
  await remember('Everyday Work', 'General tasks');
  const { ask, filter, listed } = open();
  await soon(() => listed.value.length).toBeGreaterThan(1);
  const ai = { path: '*write-with-ai' };
  const held = await page.control.fault({ ...ai, times: 1, fault: { instead: 'hold' } });
  ask.question.value = 'the auditor';
  const first = ask.ask();
  await page.control.waitForRequests(ai);
  ask.question.value = 'the plan';
  await ask.ask();
  await held.remove();
  await first;
  expect(filter.value.keywords).toEqual(['plan']);
  expect([ask.isAsking.value, ask.error.value]).toEqual([false, '']);
});

it('keeps what the person chose since they asked the AI', async () => {
  await remember('Everyday Work', 'General tasks');
  const { ask, filter, listed, selected, select } = open();
  await soon(() => listed.value.length).toBeGreaterThan(1);
  const held = await page.control.fault({ path: '*write-with-ai', fault: { instead: 'hold' } });
  ask.question.value = 'the contract or the auditor';
  const late = ask.ask();
  await page.control.waitForRequests({ path: '*write-with-ai' });
  const chosen = listed.value.at(-1);
  if (chosen) select(chosen);
  await held.remove();
  await late;
  expect(selected.value).toBe(chosen);
  expect(filter.value.source).toBe('');
});
