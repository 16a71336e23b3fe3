import { expect, it } from 'vitest';
import { siteScene } from '../test-scene';
import { ACME } from '../testing';

const scene = siteScene();
const form = 'application/x-www-form-urlencoded';
const press = (button: string, value: string) =>
  scene.nora.send('POST', `/app/changes/${button}`, {
    body: `${button === 'trouble' ? 'trouble' : 'change'}=${value}`,
    contentType: form,
  });

it('leave the pages alone, and end with the next press', async () => {
  await press('trouble', 'unavailable');
  expect((await scene.nora.get('/me.json')).status).toBe(503);
  expect((await scene.nora.post('/ai-assistant/api/v1/write-with-ai')).status).toBe(503);
  expect((await scene.nora.get('/app/developer')).status).toBe(200);
  await press('trouble', '');
  expect((await scene.nora.get('/me.json')).status).toBe(200);
});

it('drop the answer of a change that was saved, and read on', async () => {
  await press('trouble', 'dropped');
  const task = { 'todo-item': { content: 'Was it saved?' } };
  await expect(scene.nora.post('/projects/1001/tasks.json', task)).rejects.toThrow();
  expect((await scene.nora.get('/me.json')).status).toBe(200);
  expect((await scene.taskNamed('Was it saved?')).projectId).toBe(1001);
});

it('end with AI credits that run out', async () => {
  const ask = { option: 'simplify', text: 'We utilize it' };
  const write = () => scene.nora.post('/ai-assistant/api/v1/write-with-ai', ask);
  expect((await write()).status).toBe(200);
  await press('outside', 'credits');
  expect((await write()).status).toBe(402);
  const limit = await scene.nora.get('/ai-assistant/api/v1/usage/limit-status.json');
  expect(limit.body).toMatchObject({ exceeded: true, resetAt: expect.any(String) as string });
  await scene.test.control.settings(ACME, { aiPausedUntil: new Date().toISOString() });
  expect((await write()).status).toBe(200);
});
