// @vitest-environment node
import type { SubtaskDraft } from '@common/tasks/subtasks';
import { ACME } from '@dev/site/testing';
import { apiClient, type AccountClient } from '@shared/api/api-client';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createRowFromLine } from './row-from-line';

const PEOPLE = { path: '*/available.json' };
const TAGS = { path: '*/tags.json' };

let page: PageOnSite;
let client: AccountClient | null;
let projectId: number;
let rows: SubtaskDraft[];

const rowFromLine = createRowFromLine({
  rows: () => rows,
  clientFor: () => client,
  projectId: () => projectId,
  assigneeScope: () => ({ itemType: 'project', itemId: projectId }),
  dateFormat: () => 'DD/MM/YYYY',
});

function add(line: string): SubtaskDraft {
  const row = rowFromLine(line);
  rows.push(row);
  return row;
}

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('navigator', { onLine: true });
  page = await openPageOnSite();
});
beforeEach(async () => {
  await page.begin();
  client = apiClient.forAccount(page.account);
  projectId = (await page.control.records(ACME, 'projects'))[0]?.id ?? 0;
  rows = [];
});
afterAll(() => page.stop());

it('is there at once, and learns later whom and what its line names', async () => {
  const row = add('Ask @priya !! about #urgent @nobody things');
  expect(row).toMatchObject({ content: 'Ask @priya about #urgent @nobody things', assignees: [] });
  expect(row.priority).toBe('medium');
  await vi.waitFor(() => expect(row.tags).toMatchObject([{ name: 'Urgent' }]));
  expect(row.assignees).toMatchObject([{ type: 'user', firstName: 'Priya' }]);
  expect(row.content).toBe('Ask about @nobody things');
});

it.each<[string, (row: SubtaskDraft) => void]>([
  ['the project is another one', () => (projectId += 1)],
  ['nobody is signed in any more', () => (client = null)],
  ['the row was removed', () => (rows = [])],
  ['the row was sent', (row) => (row.status = 'created')],
  ['the word was changed', (row) => (row.content = 'Ask @priyanka')],
])('drops the answer when meanwhile %s', async (_what, change) => {
  const held = await page.control.fault({ ...PEOPLE, fault: { instead: 'hold' }, times: 1 });
  const row = add('Ask @priya #urgent');
  await page.control.waitForRequests(PEOPLE);
  change(row);
  await held.release();
  await page.control.waitForRequests(TAGS);
  expect(row.assignees).toEqual([]);
  expect(row.content).toContain('@priya');
});

it('goes on to the next word after a failure', async () => {
  await page.control.fault({ ...PEOPLE, fault: { answer: { status: 500 } } });
  const row = add('Ask @priya #urgent');
  await vi.waitFor(() => expect(row.tags).toHaveLength(1));
  expect(row.content).toBe('Ask @priya');
  expect(page.desktop.logWrite).toHaveBeenCalledWith(
    expect.objectContaining({
      component: 'QuickAddTask',
      message: 'Could not look up a pasted @name',
    }),
  );
});
