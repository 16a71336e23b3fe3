import type { ReadService } from '@common/time-logging/target-reads';
import { expect, it, vi } from 'vitest';
import { loadTaskCandidates } from './task-candidates';

const now = new Date(2027, 0, 20, 15).getTime();

const log = (taskId: number, timeLogged: string, projectId = 7) => ({
  id: 1,
  taskId,
  projectId,
  timeLogged,
  minutes: 5,
});
const open = (id: number, more = {}) => ({
  id,
  content: `Open ${id}`,
  'project-id': 8,
  'project-name': 'App',
  ...more,
});

interface Answers {
  timelogs?: unknown[];
  open?: unknown[];
  tasks?: Record<string, unknown>;
  /** Of the check whether tasks take time. */
  statuses?: Record<string, string>;
}

function serviceOf({ timelogs = [], open: items = [], tasks = {}, statuses }: Answers) {
  const read = vi.fn(async (path: string, query: Record<string, string>): Promise<unknown> => {
    if (path.endsWith('/time.json')) {
      const included = {
        tasks,
        projects: { 7: { id: 7, name: 'Shop', companyId: 3 } },
        companies: { 3: { id: 3, name: 'Acme' } },
      };
      return { timelogs, included };
    }
    if (path === 'tasks.json') return { 'todo-items': items };
    if (!statuses) throw new Error('Offline');
    const ids = (query.ids ?? '').split(',');
    return { tasks: ids.flatMap((id) => (statuses[id] ? { id, status: statuses[id] } : [])) };
  });
  return read as typeof read & ReadService;
}

const named = (...ids: number[]) =>
  Object.fromEntries(ids.map((id) => [id, { id, name: `Task ${id}` }]));

it('puts tasks with recent time first, by how often and how lately', async () => {
  const read = serviceOf({
    timelogs: [
      log(1, '2027-01-19'),
      log(2, '2027-01-12'),
      log(3, '2027-01-18'),
      log(2, '2027-01-11'),
    ],
    open: [open(4), open(3), open(5, { completed: true }), open(6, { 'project-id': 0 })],
    tasks: named(1, 2, 3),
  });
  const found = await loadTaskCandidates({ read, userId: 12, now });
  expect(found.map(({ id }) => id)).toEqual(['2', '1', '3', '4']);
  expect(found[0]).toEqual({ id: '2', name: 'Task 2', project: 'Shop (Acme)', projectId: '7' });
  expect(read.mock.calls[0]?.[1]).toMatchObject({
    startDate: new Date(2027, 0, 6).toISOString(),
    assignedToUserIds: '12',
  });
});

it('lets open tasks in before those that were used little, up to 40', async () => {
  const used = Array.from({ length: 30 }, (_, place) => place + 1);
  const read = serviceOf({
    timelogs: used.map((id) => log(id, '2027-01-10')),
    open: Array.from({ length: 12 }, (_, place) => open(101 + place)),
    tasks: named(...used),
  });
  const ids = (await loadTaskCandidates({ read, userId: 12, now })).map(({ id }) => id);
  expect(ids).toHaveLength(40);
  expect(ids.slice(24, 26)).toEqual(['25', '101']);
  expect(ids.slice(36)).toEqual(['112', '26', '27', '28']);
});

it('leaves out what takes no time', async () => {
  const read = serviceOf({
    open: [open(1), open(2), open(3), open(4, { canLogTime: false })],
    statuses: { 1: 'new', 2: 'completed' },
  });
  const found = await loadTaskCandidates({ read, userId: 12, now });
  expect(found.map(({ id }) => id)).toEqual(['1']);
});

it('goes on with what could be read', async () => {
  const read = serviceOf({ open: [open(1)] });
  read.mockImplementationOnce(() => Promise.reject(new Error('Offline')));
  expect(await loadTaskCandidates({ read, userId: 12, now })).toHaveLength(1);
  expect(await loadTaskCandidates({ read, userId: 0, now })).toEqual([]);
});
