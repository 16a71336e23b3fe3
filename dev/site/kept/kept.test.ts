import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startSite, type Site } from '../index';
import { mainPersonOf } from '../seed/main-person';
import { SiteSession } from '../session-client';
import { ACME } from '../testing';

let folder: string;
let site: Site;
let cookie: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lumivane-kept-'));
  site = await startSite({ folder, keepsWorld: true });
  const [acme] = site.world.installations;
  if (!acme) throw new Error('There is no site');
  cookie = `lv-auth=${site.world.signIns.createSession(mainPersonOf(acme)).token}`;
});
afterEach(async () => {
  await site.stop();
  await rm(folder, { recursive: true });
});

const nora = (): SiteSession => new SiteSession(site.port, ACME, { Cookie: cookie });

async function newTask(): Promise<number> {
  const { headers } = await nora().post('/projects/1001/tasks.json', {
    'todo-item': { content: 'Water the plants' },
  });
  return Number(headers.id);
}

/** As after a kill: nothing more is written, and another run begins in the same folder. */
async function startAnew(): Promise<void> {
  const left = await readFile(join(folder, 'world.json'), 'utf8');
  await site.stop();
  await writeFile(join(folder, 'world.json'), left);
  site = await startSite({ folder, keepsWorld: true });
}

it('goes on after a kill: people, records and the bytes of files', async () => {
  const presigned = await nora().get('/projects/api/v1/pendingfiles/presignedurl.json', {
    fileName: 'Recording.bin',
    fileSize: 3_000_000,
  });
  const { url, ref } = presigned.body as { url: string; ref: string };
  const { host, pathname, search } = new URL(url);
  const bytes = Buffer.alloc(3_000_000, 'sound');
  const storage = new SiteSession(site.port, host);
  await storage.send('PUT', pathname + search, { body: bytes, contentType: 'audio/wav' });
  const file = { fileversion: { pendingFileRef: ref } };
  const { body } = await nora().get('/projects/api/v3/files.json', { pageSize: 1 });
  const { id } = (body as { files: [{ id: number }] }).files[0];
  expect((await nora().post(`/files/${id}.json`, file)).status).toBe(201);
  const task = await newTask();

  const isWritten = async (): Promise<boolean> =>
    (await readFile(join(folder, 'world.json'), 'utf8')).includes('Water the plants');
  await expect.poll(isWritten, { timeout: 10_000 }).toBe(true);
  await startAnew();
  expect((await nora().get(`/tasks/${task}.json`)).body).toMatchObject({
    'todo-item': { content: 'Water the plants' },
  });
  const kept = (await nora().get(`/projects/api/v3/files/${id}.json`)).body;
  const address = new URL((kept as { file: { downloadURL: string } }).file.downloadURL);
  expect((await nora().get(address.pathname)).bytes.equals(bytes)).toBe(true);
});

it('gives no id twice, neither after a start nor after records of an older form', async () => {
  const first = await newTask();
  site.world.installations[0]?.tasks.remove(first);
  await site.stop();
  site = await startSite({ folder, keepsWorld: true });
  const second = await newTask();
  expect(second).toBeGreaterThan(first);

  await site.stop();
  const file = join(folder, 'world.json');
  await writeFile(file, (await readFile(file, 'utf8')).replace(/"format":\d+/, '"format":0'));
  site = await startSite({ folder, keepsWorld: true });
  expect((await nora().get(`/tasks/${second}.json`)).status).toBe(404);
  expect(await newTask()).toBeGreaterThan(second);
});

it('holds meetings in later weeks as well', async () => {
  const standUps = () =>
    site.world.installations[0]?.events.where(({ title }) => title === 'Stand-up') ?? [];
  const before = standUps();
  // The last run ended three weeks ago; six people are invited.
  for (const { id } of before.slice(-15 * 6)) site.world.installations[0]?.events.remove(id);
  await site.stop();
  site = await startSite({ folder, keepsWorld: true });
  expect(standUps().map(({ start }) => start)).toEqual(before.map(({ start }) => start));
});
