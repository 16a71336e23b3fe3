import { beforeEach, expect, it } from 'vitest';
import { day, siteScene } from '../test-scene';
import { ACME } from '../testing';
import type { Task } from '../world/records';

const scene = siteScene();
let task: Task;

beforeEach(async () => {
  task = await scene.taskNamed('Plan the week');
});

async function logsOn(date: string): Promise<unknown[]> {
  const answer = await scene.nora.get('/projects/api/v3/time.json', {
    startDate: new Date(`${date}T00:00:00`).toISOString(),
    endDate: new Date(`${date}T23:59:59`).toISOString(),
    assignedToUserIds: 101,
    pageSize: 250,
  });
  return (answer.body as { timelogs: unknown[] }).timelogs;
}

async function logTime(date: string, fields: object = {}): Promise<number> {
  const answer = await scene.nora.post(`/tasks/${task.id}/time_entries.json`, {
    'time-entry': {
      'person-id': 101,
      date: date.replaceAll('-', ''),
      description: 'Seating plan',
      hours: 1,
      minutes: 15,
      isbillable: true,
      ...fields,
    },
  });
  expect(answer.body).toMatchObject({ STATUS: 'OK' });
  return Number((answer.body as { timeLogId: string }).timeLogId);
}

it('show in the day they were logged on, with or without a start', async () => {
  const withStart = await logTime(day(-2), { time: '22:30' });
  const without = await logTime(day(-2));
  expect(await logsOn(day(-2))).toEqual(
    expect.arrayContaining([
      expect.objectContaining({
        id: withStart,
        minutes: 75,
        hasStartTime: true,
        timeLogged: new Date(`${day(-2)}T22:30:00`).toISOString(),
      }),
      expect.objectContaining({ id: without, hasStartTime: false, taskId: task.id }),
    ]),
  );
});

it('leave their old day when they move, and still answer by id', async () => {
  const id = await logTime(day(-2), { time: '10:00' });
  const [date, time] = new Date(`${day(-3)}T09:00:00`).toISOString().split(/[T.]/);
  await scene.nora.patch(`/projects/api/v3/time/${id}.json`, {
    timelog: { date, time, isUtc: true },
  });
  expect(await logsOn(day(-2))).not.toContainEqual(expect.objectContaining({ id }));
  expect(await logsOn(day(-3))).toContainEqual(expect.objectContaining({ id, minutes: 75 }));
  const answer = await scene.nora.get(`/projects/api/v3/time/${id}.json`);
  expect(answer.body).toMatchObject({ timelog: { deleted: false } });
});

it.each([
  ['marked', 200],
  [404, 404],
  [410, 410],
] as const)('answer %s once deleted, and are in no list', async (deletedTimeLogAnswer, status) => {
  await scene.test.control.settings(ACME, { deletedTimeLogAnswer });
  const id = await logTime(day(-1));
  expect((await scene.nora.delete(`/projects/api/v3/time/${id}.json`)).status).toBe(200);
  const answer = await scene.nora.get(`/projects/api/v3/time/${id}.json`);
  expect(answer.status).toBe(status);
  if (status === 200) expect(answer.body).toMatchObject({ timelog: { deleted: true } });
  expect(await logsOn(day(-1))).not.toContainEqual(expect.objectContaining({ id }));
});

it.each([
  ['an archived project', 'Scan the printed pages', /archiv/],
  ['a completed project', 'Return the rented tables', /complet/],
  ['a completed task', 'Send the signed contract', /complet/],
  ['a project whose time is off', 'Find a place for the summer party', /not allowed/],
  ['a project without the right', 'Collect figures for the board', /not allowed/],
  ['a task without the right', 'Read the security notice', /not allowed/],
  ['a deleted task', 'Cancel the old phone line', /not found/],
])('are refused on %s', async (_what, name, words) => {
  const { id } = await scene.taskNamed(name);
  const before = await scene.test.control.records(ACME, 'timeLogs');
  const answer = await scene.nora.post(`/tasks/${id}/time_entries.json`, {
    'time-entry': { date: '20260105', hours: 1, minutes: 0 },
  });
  expect(answer.status).toBeGreaterThanOrEqual(400);
  expect(JSON.stringify(answer.body)).toMatch(words);
  expect(await scene.test.control.records(ACME, 'timeLogs')).toHaveLength(before.length);
});
