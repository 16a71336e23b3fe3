import { beforeEach, expect, it } from 'vitest';
import { siteScene } from '../test-scene';
import type { Task } from '../world/records';

const scene = siteScene();
let task: Task;

beforeEach(async () => {
  task = await scene.taskNamed('Plan the week');
});

it('show in every list once created, subtasks in the list that was named', async () => {
  const parent = await scene.nora.post(`/projects/${task.projectId}/tasks.json`, {
    'todo-item': {
      content: 'Book the café',
      'due-date': '20260131',
      'estimated-minutes': 30,
      'responsible-party-id': 't11,101',
      tagIds: '501,502',
    },
  });
  const id = Number(parent.headers.id);
  const { affectedTasklistId } = parent.body as { affectedTasklistId: number };
  const child = await scene.nora.post(`/tasklists/${affectedTasklistId}/tasks.json`, {
    'todo-item': { content: 'Ask for the menu', parentTaskId: id, notify: false },
  });
  const ids = [id, Number(child.headers.id)];

  for (const path of [
    `/tasklists/${affectedTasklistId}/tasks.json`,
    `/projects/${task.projectId}/tasks.json`,
  ]) {
    const { body } = await scene.nora.get(path, { pageSize: 250, filter: 'active' });
    const found = (body as { 'todo-items': { id: number }[] })['todo-items'];
    expect(found.map((item) => item.id)).toEqual(expect.arrayContaining(ids));
  }
  const { body } = await scene.nora.get('/projects/api/v3/tasks.json', { ids: ids.join() });
  expect(body).toMatchObject({
    tasks: [
      { id, dueDate: '2026-01-31', estimateMinutes: 30, tags: [{ id: 501 }, { id: 502 }] },
      { id: ids[1], parentTaskId: id, tasklistId: affectedTasklistId },
    ],
  });
});

it('are marked when completed, and gone when deleted', async () => {
  const classic = (id: number) => scene.nora.get(`/tasks/${id}.json`);
  const sweep = async (ids: number[]): Promise<unknown> => {
    const query = {
      ids: ids.join(),
      includeCompletedTasks: 'true',
      'fields[tasks]': 'id,status',
    };
    return ((await scene.nora.get('/projects/api/v3/tasks.json', query)).body as { tasks: unknown })
      .tasks;
  };
  const other = await scene.taskNamed('Confirm the venue');
  await scene.jonas.put(`/tasks/${task.id}/complete.json`);
  await scene.jonas.delete(`/tasks/${other.id}.json`);
  expect((await classic(task.id)).body).toMatchObject({ 'todo-item': { completed: true } });
  expect((await classic(other.id)).status).toBe(404);
  expect(await sweep([task.id, other.id])).toEqual([{ id: task.id, status: 'completed' }]);
});

it('of a person alone show in their own list and in no project', async () => {
  await scene.nora.post('/me/personaltasks.json', { task: { name: 'Renew passport' } });
  const own = await scene.nora.get('/tasks.json', { searchTerm: 'renew pass' });
  expect(own.body).toMatchObject({ 'todo-items': [{ content: 'Renew passport' }] });
  const others = await scene.jonas.get('/tasks.json', { searchTerm: 'renew pass' });
  expect(others.body).toMatchObject({ 'todo-items': [] });
  const projects = await scene.nora.get('/projects/api/v3/projects.json', {
    searchTerm: 'My tasks',
  });
  expect(projects.body).toMatchObject({ projects: [] });
});
