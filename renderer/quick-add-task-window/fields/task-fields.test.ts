// @vitest-environment node
import { ACME } from '@dev/site/testing';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { useTasklists } from '@shared/tasks/useTasklists';
import { useAssignees } from './useAssignees';
import { useCustomFields } from './useCustomFields';
import { useTags } from './useTags';

let page: PageOnSite;
let scope: EffectScope;
let projectId: number;
let searchText: string;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('navigator', { onLine: true });
  page = await openPageOnSite();
});
beforeEach(async () => {
  await page.begin();
  scope = effectScope();
  searchText = '';
  const projects = await page.control.records(ACME, 'projects');
  projectId = projects.find(({ name }) => name === 'Office relocation')?.id ?? projects[0]?.id ?? 0;
});
afterEach(() => scope.stop());
afterAll(() => page.stop());

/** A composable outlives the call that makes it. */
function open<Result>(use: () => Result): Result {
  return scope.run(use) as Result;
}

it('reads the people and teams that a project has, and searches them', async () => {
  const people = open(() =>
    useAssignees({
      scope: () => ({ itemType: 'project', itemId: projectId }),
      searchText: () => searchText,
      isFull: () => true,
    }),
  );
  await people.load();
  expect(people.users.value).toContainEqual(
    expect.objectContaining({ type: 'user', id: page.account.account.user?.id }),
  );
  await page.control.fault({ path: '*/available.json', fault: { answer: { status: 500 } } });
  searchText = 'design';
  await people.load();
  expect(people.hasFailed.value).toBe(true);
  await page.control.clearFaults();
  await people.load();
  expect(people.hasFailed.value).toBe(false);
  expect(people.teams.value.map(({ name }) => name)).toEqual(['Design and Content']);
  expect(people.users.value).toEqual([]);
});

it('passes pages of people whom the list leaves out', async () => {
  const answer = (cursor: string, id: number) => ({
    available: [{ id, type: 'users' }],
    included: { users: { [id]: { id, firstName: `Person ${id}` } } },
    meta: { nextCursor: cursor },
  });
  for (const [cursor, next, id] of [
    ['', 'b', 1],
    ['b', 'c', 2],
    ['c', 'd', 3],
  ] as const) {
    const fault = { answer: { body: answer(next, id) } };
    await page.control.fault({ path: '*/available.json', query: { cursor }, fault });
  }
  const isFull = vi.fn(() => true).mockReturnValueOnce(false);
  const people = open(() =>
    useAssignees({
      scope: () => ({ itemType: 'tasklist', itemId: 5 }),
      searchText: () => '',
      isFull,
    }),
  );
  await people.load();
  expect(people.users.value.map(({ id }) => id)).toEqual([1, 2]);
  await people.loadMore();
  expect(people.users.value.map(({ id }) => id)).toEqual([1, 2, 3]);
});

it('offers tags, and drops those of an account that was left', async () => {
  const tags = open(() =>
    useTags(
      () => projectId,
      () => searchText,
    ),
  );
  await tags.load();
  expect(tags.offered.value.length).toBeGreaterThan(3);
  searchText = ' waiting ';
  await tags.load();
  expect(tags.offered.value.map(({ name }) => name)).toEqual(['Waiting for client']);

  const held = await page.control.fault({ path: '*/tags.json', fault: { instead: 'hold' } });
  searchText = '';
  const late = tags.load();
  await page.control.waitForRequests({ path: '*/tags.json' }, { count: 3 });
  useAccountStore().setCurrentAccount(accountRecord('kestrel'), true);
  await held.release();
  await late;
  expect(tags.offered.value).toHaveLength(1);
  expect(tags.isLoading.value).toBe(false);
});

it('lists the task lists of the project chosen last', async () => {
  const loaded = vi.fn();
  const lists = open(() => useTasklists({ onLoaded: loaded }));
  const held = await page.control.fault({
    path: '*/tasklists.json',
    fault: { instead: 'hold' },
    times: 1,
  });
  const late = lists.load(projectId);
  await page.control.waitForRequests({ path: '*/tasklists.json' });
  const other = (await page.control.records(ACME, 'projects')).find(({ id }) => id !== projectId);
  await lists.load(other?.id ?? 0);
  await held.release();
  await late;
  expect(loaded).toHaveBeenCalledTimes(1);
  expect(lists.tasklists.value.length).toBeGreaterThan(0);
  expect(lists.tasklists.value.every((list) => list.projectId === other?.id)).toBe(true);

  await page.control.fault({ path: '*/tasklists.json', fault: { answer: { status: 403 } } });
  await lists.load(4711);
  expect(lists.tasklists.value).toEqual([]);
  expect(lists.loadError.value?.message).toContain("You don't have access to load task lists.");
  await lists.load(null);
  expect(lists.loadError.value).toBeNull();
});

it('reads the fields of a project once, and sends values only for that project', async () => {
  const form = open(useCustomFields);
  const client = apiClient.forAccount(page.account);
  const { uuid } = page.account;
  const FIELDS = { path: '*/customfields.json' };

  await page.control.fault({ ...FIELDS, times: 1, fault: { answer: { status: 500 } } });
  await form.load(client, projectId);
  expect(form.state.value).toBe('error');
  await form.load(client, projectId);
  expect(form.state.value).toBe('ready');
  const names = form.fields.value.map(({ name }) => name);
  expect(names).toContain('Order number');
  // One was deleted, the other is of a kind that a form can't show.
  expect(names).not.toContain('Fax number');
  expect(names).not.toContain('Location');

  const order = form.fields.value.find(({ name }) => name === 'Order number')?.id ?? 0;
  const sent = [{ customFieldId: order, value: 'A7' }];
  expect(form.customFieldEntries(uuid, `${projectId}`, { [order]: ' A7 ' })).toEqual(sent);
  expect(form.customFieldEntries('kestrel', projectId, { [order]: 'A7' })).toEqual([]);
  expect(form.customFieldEntries(uuid, projectId + 1, { [order]: 'A7' })).toEqual([]);

  await form.load(null, null);
  expect([form.state.value, form.fields.value]).toEqual(['idle', []]);
  await form.load(client, projectId);
  expect(form.state.value).toBe('ready');
  expect(await page.control.requests(FIELDS)).toHaveLength(2);
});

it('reads on where the service gives only a count, and stops when it never ends', async () => {
  const form = open(useCustomFields);
  const client = apiClient.forAccount(page.account);
  const FIELDS = { path: '*/customfields.json' };
  const endless = { merge: { meta: { page: { hasMore: true } } }, ignoreQuery: ['page'] };
  const fault = await page.control.fault({ ...FIELDS, fault: endless });
  await form.load(client, projectId);
  expect(await page.control.requests(FIELDS)).toHaveLength(20);
  expect(form.state.value).toBe('ready');
  await fault.remove();

  await page.control.clearRequests();
  const rows = [{ id: 1, type: 'url', name: 'One' }];
  const counted = { customfields: rows, meta: { page: { count: 2 } } };
  await page.control.fault({ ...FIELDS, fault: { answer: { body: counted } } });
  await form.load(client, projectId + 1);
  expect(await page.control.requests(FIELDS)).toHaveLength(2);
});
