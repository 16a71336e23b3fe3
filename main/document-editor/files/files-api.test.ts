import type { AccountRecord } from '@common/accounts/records';
import type { Fault } from '@dev/site/faults/rules';
import { ACME, BETA } from '@dev/site/testing';
import { ACCOUNT, connectToSite, type ConnectedSite } from '@main/accounts/testing';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';

import { apiRoot, installationHostOf } from './account-site';
import { contentTypeOf, download, downloadAddress } from './file-download';
import { relationId, toFileRecord } from './file-record';
import {
  createVersion,
  getFile,
  lockFile,
  presignUpload,
  recentLocksBy,
  requestJson,
  unlockFile,
  virusFound,
} from './files-api';

let site: ConnectedSite;
let folder: string;
let target: string;

const accountAt = (apiEndPoint: string, userId: number | string = 101): AccountRecord => {
  const own = { id: 1, name: 'Acme', url: '', apiEndPoint, region: 'EU' as const, code: '' };
  const user = { id: userId, firstName: '', lastName: '', email: '', avatar: '' };
  return { _id: '1', uuid: ACCOUNT, account: { installation: own, user, EU: true } };
};
const account = accountAt(`https://${ACME}`);

beforeAll(async () => {
  site = await connectToSite();
  folder = await mkdtemp(path.join(tmpdir(), 'files-api-'));
  target = path.join(folder, 'file.tmp');
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
});
afterAll(async () => {
  await site.stop();
  await rm(folder, { recursive: true });
});

async function anyFile() {
  const [stored] = await site.control.records(ACME, 'files');
  const found = await getFile(account, String(stored?.id));
  if (!found.ok) throw new Error(`No file: ${found.status}`);
  return found.file;
}

it('takes a file through one edit, from the lock to the next version', async () => {
  const file = await anyFile();
  const { fileId, size, version, downloadURL } = file;
  expect(await lockFile(account, fileId)).toMatchObject({ ok: true, status: 200 });
  const locks = await recentLocksBy(account, 60_000);
  expect(locks).toMatchObject({
    ok: true,
    inconclusive: false,
    files: [{ fileId, isLocked: true }],
  });

  const shares: (number | null)[] = [];
  const downloaded = await download(account, downloadURL ?? '', target, {
    expectedSize: size,
    onProgress: (share) => shares.push(share),
  });
  expect(downloaded).toMatchObject({ ok: true, bytes: size });
  expect([(await readFile(target)).length, shares.at(-1)]).toEqual([size, 1]);

  const { files } = await attachmentUpload.registerPaths('test', [target]);
  const presigned = await presignUpload(account, 'A & B.txt', size);
  if (!presigned.ok) throw new Error('No address');
  const upload = { token: files[0]?.token ?? '', url: presigned.url };
  expect(await attachmentUpload.uploadToken('test', upload)).toMatchObject({ ok: true });
  const made = await createVersion(account, fileId, presigned.ref, { description: 'Checked' });
  expect(made.ok).toBe(true);
  expect(await anyFile()).toMatchObject({ latestVersion: (version ?? 0) + 1, uploadedById: '101' });
  expect(await getFile(account, fileId, { version })).toMatchObject({
    file: { version, latestVersion: (version ?? 0) + 1 },
  });
  expect(await unlockFile(account, fileId)).toMatchObject({ ok: true });
});

it('names requests and people as the service expects', async () => {
  await getFile(account, '../7');
  await presignUpload(account, 'Größe & mehr.txt', 5);
  const requests = await site.control.requests({ host: ACME });
  expect(requests.map(({ path }) => path)).toEqual([
    '/projects/api/v3/files/..%2F7.json',
    '/projects/api/v1/pendingfiles/presignedurl.json',
  ]);
  expect(requests[0]?.headers).toMatchObject({ accept: 'application/json', 'lv-timer': 'true' });
  expect(requests[1]?.query).toContainEqual(['fileName', 'Größe & mehr.txt']);
});

it('sends nothing to an account without a secure address', async () => {
  const unsafe = accountAt('http://acme.example/');
  expect(await requestJson(unsafe, 'x.json')).toMatchObject({
    ok: false,
    status: 0,
    error: 'The account has no installation address.',
  });
  expect(await download(unsafe, '/file', target)).toMatchObject({
    error: 'Lumivane gave a download address this app could not read.',
  });
  expect([apiRoot(account), installationHostOf(accountAt('HTTPS://Acme.Example'))]).toEqual([
    `https://${ACME}/`,
    'acme.example',
  ]);
});

it('looks for locks by the clock of the service, over at most four pages', async () => {
  const now = Date.parse('2026-03-05T12:00:00Z');
  const lock = (id: number, minutes: number, lockedByUserId = 101) => ({
    id,
    lockedByUserId,
    lockedAt: new Date(now - minutes * 60_000).toISOString(),
  });
  const files = [
    lock(1, 3),
    lock(2, 1),
    lock(3, 9),
    lock(4, 1, 102),
    { ...lock(5, 1), lockedAt: 'x' },
  ];
  const answer = {
    body: { files, meta: { page: { hasMore: true } } },
    headers: { date: new Date(now).toUTCString() },
  };
  await site.control.fault({ path: '/projects/api/v3/files.json', fault: { answer } });
  const recent = await recentLocksBy(account, 300_000, { maxPages: 1 });
  expect(recent).toMatchObject({ ok: true, serverNow: now, inconclusive: true });
  expect(recent.files.map(({ fileId }) => fileId)).toEqual(['2', '1']);
  const all = await recentLocksBy(account, Infinity);
  expect(all.files.map(({ fileId }) => fileId)).toEqual([...'222211113333']);
  const requests = await site.control.requests({ path: '/projects/api/v3/files.json' });
  const asked = requests.map(({ query }) => Object.fromEntries(query));
  expect(asked.map(({ page }) => page)).toEqual(['1', '1', '2', '3', '4']);
  expect(asked[0]?.updatedAfter).toMatch(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/);
  expect(asked[1]).not.toHaveProperty('updatedAfter');
});

describe('a download', () => {
  const ask = async (fault: Fault, options = {}) => {
    await site.control.fault({ path: '/report', fault });
    return download(account, '/report', target, options);
  };

  it.each<[string, Fault, object]>([
    ['refused the download', { answer: { status: 403 } }, {}],
    ['The download failed (500).', { answer: { status: 500 } }, {}],
    ['a virus', { answer: { body: 'x', headers: { 'X-Amz-Meta-Virus-Found': 'true' } } }, {}],
    [
      'a web page',
      { answer: { body: '<p>', headers: { 'Content-Type': 'Text/HTML; charset=utf-8' } } },
      {},
    ],
    ['not secure', { answer: { status: 302, headers: { Location: `http://${ACME}/` } } }, {}],
    ['not the size', { answer: { body: 'text' } }, { expectedSize: 5 }],
    ['The download failed: ', { instead: 'close' }, {}],
    ['', { answer: { body: 'text' }, cutBodyAt: 2 }, {}],
  ])('that fails says "%s" and leaves no file', async (sentence, fault, options) => {
    await rm(target, { force: true });
    const result = await ask(fault, options);
    expect(result).toMatchObject({ ok: false, error: expect.stringContaining(sentence) as string });
    expect(await readdir(folder)).toEqual([]);
  });

  it('takes web pages when they are the file, and answers of any length', async () => {
    const page = { body: '<p>', headers: { 'Content-Type': 'text/html; charset=utf-8' } };
    expect(await ask({ answer: page }, { isWebPage: true })).toEqual({
      ok: true,
      bytes: 3,
      contentType: 'text/html',
    });
  });
});

it.each([
  ['files/7', `https://${ACME}/files/7`],
  [`https://${BETA}/f/7?action=viewFile&x=1`, `https://${ACME}/f/7?action=viewFile&x=1`],
  [`https://${BETA}/f/7?action=viewFiles`, `https://${BETA}/f/7?action=viewFiles`],
  ['https://', undefined],
])('fetches %s from %s', (address, url) => {
  expect(downloadAddress(account, address)?.href).toBe(url);
});

it('reads file records of every form', () => {
  const file = {
    id: 7,
    displayName: '',
    originalName: 'Plan.docx',
    latestFileVersionNo: 0,
    project: { id: 3 },
    lockedBy: '0',
    uploadedBy: 4,
  };
  const included = {
    projects: [{ id: '3', name: 'Site' }],
    users: { 4: { firstName: 'Ada', lastName: ' ' } },
    permissions: { 7: { canEdit: false } },
  };
  expect(toFileRecord(file, included)).toMatchObject({
    fileId: '7',
    name: 'Plan.docx',
    version: null,
    projectName: 'Site',
    lockedBy: null,
    uploadedByName: 'Ada',
    canEdit: false,
    status: 'active',
  });
  expect(toFileRecord({ id: 8 }, null)).toMatchObject({ name: 'file-8', canEdit: null, size: 0 });
  expect([toFileRecord({}, null), relationId({ id: 5 }), relationId('')]).toEqual([
    null,
    '5',
    null,
  ]);
});

it('reads what headers say of a file', () => {
  const virus = ['', ' No', 'FALSE', 'true', '1'].map((found) =>
    virusFound({ 'x-amz-meta-virus-found': found }),
  );
  expect(virus).toEqual([false, false, false, true, true]);
  const types = ['text/Plain; charset=x', 'binary/octet-stream', 'application/x-download', 'a/b/c'];
  expect(types.map((type) => contentTypeOf({ 'content-type': type }))).toEqual([
    'text/plain',
    null,
    null,
    null,
  ]);
});
