import { beforeEach, expect, it } from 'vitest';
import { siteScene } from '../test-scene';
import { ACME } from '../testing';
import type { Task } from '../world/records';

const scene = siteScene();
let task: Task;

beforeEach(async () => {
  task = await scene.taskNamed('Plan the week');
});

const form = (name: string, content: string) => ({
  contentType: 'multipart/form-data; boundary=cut',
  body:
    `--cut\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\n` +
    `Content-Type: text/markdown\r\n\r\n${content}\r\n--cut--\r\n`,
});

it('count one up with every version and still tell of the old ones', async () => {
  const added = await scene.nora.send(
    'POST',
    `/projects/${task.projectId}/files.json`,
    form('Notes.md', 'one'),
  );
  const id = String(added.headers.id);
  await scene.jonas.send('POST', `/files/${id}.json`, form('Notes.md', 'three'));
  const path = `/projects/api/v3/files/${id}.json`;
  const newest = (await scene.nora.get(path)).body as { file: { downloadURL: string } };
  expect(newest.file).toMatchObject({
    latestFileVersionNo: 2,
    size: 5,
    uploadedBy: { id: 104 },
  });
  const old = (await scene.nora.get(path, { version: 1 })).body as typeof newest;
  expect(old.file).toMatchObject({ latestFileVersionNo: 2, size: 3 });
  expect(old.file.downloadURL).not.toBe(newest.file.downloadURL);
});

it('take uploaded bytes over once, and give them back', async () => {
  const file = (await scene.test.control.records(ACME, 'files'))[0];
  const size = file?.versions[0]?.size ?? 0;
  const presigned = await scene.nora.get('/projects/api/v1/pendingfiles/presignedurl.json', {
    fileName: 'Agenda.md',
    fileSize: 3,
  });
  const { url, ref } = presigned.body as { url: string; ref: string };
  const address = new URL(url);
  const storage = scene.test.visitor(address.host);
  const sent = { body: Buffer.from([0, 200, 10]), contentType: 'text/markdown' };
  const path = address.pathname + address.search;
  expect((await storage.send('PUT', path, sent)).status).toBe(200);

  const version = { fileversion: { pendingFileRef: ref, description: '' } };
  expect((await scene.nora.post(`/files/${file?.id}.json`, version)).status).toBe(201);
  expect((await scene.nora.post(`/files/${file?.id}.json`, version)).status).toBe(422);
  const download = async (number: number) => {
    const query = { version: number };
    const { body } = await scene.nora.get(`/projects/api/v3/files/${file?.id}.json`, query);
    const from = new URL((body as { file: { downloadURL: string } }).file.downloadURL);
    return scene.nora.get(from.pathname + from.search);
  };
  expect((await download(2)).bytes).toEqual(sent.body);
  expect((await download(1)).bytes).toHaveLength(size);
  await scene.test.control.fault({ path: '/files/*', fault: { cutBodyAt: 2 } });
  await expect(download(2)).rejects.toThrow();
});

it('stay locked by the one who locked them, by the clock of the service', async () => {
  await scene.test.control.clockOffset(-600_000);
  const file = (await scene.test.control.records(ACME, 'files'))[0];
  const path = `/projects/api/v3/files/${file?.id}`;
  const locked = await scene.nora.put(`${path}/lock.json`);
  const { lockedAt } = (locked.body as { file: { lockedAt: string } }).file;
  const apart = Date.parse(lockedAt) - Date.parse(locked.headers.date ?? '');
  expect(Math.abs(apart)).toBeLessThan(2000);
  expect(Date.parse(lockedAt)).toBeLessThan(Date.now() - 500_000);

  expect((await scene.jonas.put(`${path}/unlock.json`)).status).toBe(409);
  expect((await scene.jonas.send('POST', `/files/${file?.id}.json`, form('a', 'b'))).status).toBe(
    423,
  );
  const list = await scene.nora.get('/projects/api/v3/files.json', { lockedOnly: 'true' });
  expect(list.body).toMatchObject({
    files: [
      { id: file?.id, lockedByUserId: 101 },
      { displayName: 'Team offer.txt', isLocked: true },
    ],
  });
  expect((await scene.nora.put(`${path}/unlock.json`)).status).toBe(200);
});

it('refuse versions without the right or the room, but take a colleague’s past the lock', async () => {
  const file = (await scene.test.control.records(ACME, 'files'))[0];
  const id = file?.id ?? 0;
  const path = `/projects/api/v3/files/${id}`;
  await scene.nora.put(`${path}/lock.json`);
  expect(await scene.test.control.uploadVersion(ACME, id, 'Theirs')).toBe(2);
  const { body } = await scene.nora.get(`${path}.json`);
  expect(body).toMatchObject({ file: { latestFileVersionNo: 2, size: 6, lockedByUserId: 101 } });
  expect((await scene.nora.get(`${path}.json`, { version: 3 })).status).toBe(404);

  await scene.test.control.settings(ACME, { storageLeftBytes: 2 });
  const presign = '/projects/api/v1/pendingfiles/presignedurl.json';
  const asked = (fileSize: number) => scene.nora.get(presign, { fileName: 'a', fileSize });
  expect([(await asked(2)).status, (await asked(3)).status]).toEqual([200, 413]);

  await scene.test.control.changeRecord(ACME, 'files', id, { canEdit: false });
  const answers = [
    await scene.nora.put(`${path}/lock.json`),
    await scene.nora.send('POST', `/files/${id}.json`, form('a', 'b')),
  ];
  expect(answers.map(({ status }) => status)).toEqual([403, 403]);
});
