import { app } from 'electron';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';

const log = vi.hoisted(() => vi.fn());
vi.mock('@main/shared/logger', () => ({ log, flushSync: vi.fn() }));

const folder = mkdtempSync(path.join(tmpdir(), 'kept-task-'));
const file = path.join(folder, 'quick-add-task.json');
app.setPath('userData', folder);
const { keptTask } = await import('./kept-task');
afterAll(() => rmSync(folder, { recursive: true }));

it('answers once the disk has the text, or a later one that overtook it', async () => {
  const texts = ['typed', 'on its way', 'sent'];
  const isThere = texts.map(async (text, place) => {
    await keptTask.keep(text);
    return texts.indexOf(readFileSync(file, 'utf8')) >= place;
  });
  expect(await Promise.all(isThere)).toEqual([true, true, true]);
});

it('lets the app quit when the disk refuses the task', async () => {
  rmSync(file);
  mkdirSync(file);
  await keptTask.keep('typed');
  log.mockClear();
  app.emit('will-quit');
  expect(log).toHaveBeenCalledOnce();
});
