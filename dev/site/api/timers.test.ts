import { beforeEach, expect, it } from 'vitest';
import { siteScene } from '../test-scene';
import { ACME } from '../testing';
import type { Task } from '../world/records';

const scene = siteScene();
let task: Task;

beforeEach(async () => {
  task = await scene.taskNamed('Plan the week');
});

const list = async (): Promise<{ id: number; running: boolean; duration: number }[]> =>
  ((await scene.nora.get('/projects/api/v3/me/timers.json')).body as { timers: never[] }).timers;
const start = async (fields: object): Promise<number> => {
  const answer = await scene.nora.post('/projects/api/v3/me/timers.json', { timer: fields });
  return Number(answer.headers.id);
};

it('run at once, add their runs up and take a pushed time over', async () => {
  const { id: projectId } = await scene.projectNamed('Everyday Work');
  const id = await start({ projectId, description: 'Calls' });
  expect(await list()).toContainEqual(expect.objectContaining({ id, running: true }));
  const path = `/projects/api/v3/me/timers/${id}`;

  await scene.test.control.clockOffset(60_000);
  await scene.nora.put(`${path}/pause.json`, {});
  await scene.test.control.clockOffset(600_000);
  await scene.nora.put(`${path}/resume.json`, {});
  await scene.test.control.clockOffset(630_000);
  await scene.nora.put(`${path}/pause.json`, {});
  const counted = (await list()).find((timer) => timer.id === id);
  expect(counted?.duration).toBeGreaterThanOrEqual(90);
  expect(counted?.duration).toBeLessThan(120);

  await scene.nora.put(`${path}.json`, { timer: { seconds: 45, description: '' } });
  expect(await list()).toContainEqual(expect.objectContaining({ id, duration: 45 }));
  await scene.nora.delete(`${path}.json`);
  expect((await scene.nora.get(`/projects/api/v3/timers/${id}.json`)).status).toBe(404);
});

it('are refused a second time for one task, in the reason and in the body', async () => {
  const { id: taskId } = await scene.taskNamed('Answer the auditor');
  await start({ taskId });
  const again = await scene.nora.post('/projects/api/v3/me/timers.json', { timer: { taskId } });
  expect(again.status).toBe(409);
  expect(again.reason).toMatch(/timer already exists/);
  expect(JSON.stringify(again.body)).toMatch(/timer already exists/);
});

it.each([
  ['one', 1],
  ['many', 2],
] as const)('run %s at a time where the site is set so', async (runningTimers, running) => {
  await scene.test.control.settings(ACME, { runningTimers });
  await start({ taskId: task.id + 1 });
  expect((await list()).filter((timer) => timer.running)).toHaveLength(running);
});

it("are nobody else's business", async () => {
  const id = await start({ taskId: (await scene.taskNamed('Answer the auditor')).id });
  expect((await scene.jonas.get(`/projects/api/v3/timers/${id}.json`)).status).toBe(404);
  expect((await scene.jonas.put(`/projects/api/v3/me/timers/${id}/pause.json`, {})).status).toBe(
    404,
  );
});
