import type { Fault } from '@dev/site/faults/rules';
import { ACME, BETA } from '@dev/site/testing';
import { session } from 'electron';
import { appendFileSync, statSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import https from 'node:https';
import { connect, type Socket } from 'node:net';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { performRequest } from '../requests/perform-request';
import { send } from '../requests/send';
import { ACCOUNT, connectToSite, type ConnectedSite } from '../testing';
import { attachmentUpload } from './attachment-upload';
import { streamFile } from './stream-file';

/** What goes through Electron's own requests, and so through the memory. */
vi.mock('../requests/send', async (original) => {
  const real = await original<{ send: typeof send }>();
  return { ...real, send: vi.fn(real.send) };
});

const OWNER = 'document-editor';
const SIZE = 9_000_000;

let site: ConnectedSite;
let file: string;

beforeAll(async () => {
  site = await connectToSite();
  file = path.join(site.home, 'Plans.pdf');
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
  await writeFile(file, Buffer.alloc(SIZE, 'x'));
  vi.mocked(send).mockClear();
});
afterAll(() => site.stop());

async function presigned(): Promise<string> {
  const query = `?fileName=Plans.pdf&fileSize=${SIZE}`;
  const url = `https://${ACME}/projects/api/v1/pendingfiles/presignedurl.json${query}`;
  const { body } = await performRequest({ accountUuid: ACCOUNT, url });
  return (JSON.parse(body) as { url: string }).url;
}

async function upload(options: Parameters<typeof attachmentUpload.uploadToken>[2] = {}) {
  const { files } = await attachmentUpload.registerPaths(OWNER, [file]);
  const token = files[0]?.token ?? '';
  const url = await presigned();
  vi.mocked(send).mockClear();
  return { token, result: attachmentUpload.uploadToken(OWNER, { token, url }, options) };
}

it('go out in pieces, with their length and their progress', async () => {
  const told: number[] = [];
  const { result } = await upload({ onProgress: ({ loaded }) => told.push(loaded) });
  expect(await result).toEqual({ ok: true, status: 200 });
  expect([told[0], told.at(-1)]).toEqual([0, SIZE]);
  const [put] = await site.control.requests({ method: 'PUT' });
  expect(put).toMatchObject({
    bodySize: SIZE,
    headers: { 'content-type': 'application/pdf', 'content-length': `${SIZE}` },
  });
  expect(put?.headers.cookie).toBeUndefined();
  expect(vi.mocked(send).mock.calls.length).toBe(0);
});

it.each<[string, Fault, object]>([
  [
    'the storage refuses',
    { answer: { status: 403, body: '<Error><Code>AccessDenied</Code></Error>' } },
    { error: 'The file storage refused the upload (403 AccessDenied).' },
  ],
  [
    'the storage leads elsewhere',
    { answer: { status: 307, headers: { Location: `https://${BETA}/` } } },
    { error: expect.stringContaining('redirected') as string },
  ],
  ['the connection ends', { instead: 'close' }, { code: 'network' }],
  ['the time is over', { instead: 'hold' }, { code: 'timeout' }],
])('fail when %s', async (_name, fault, expected) => {
  await site.control.fault({ method: 'PUT', fault });
  const { result } = await upload(fault.instead === 'hold' ? { timeoutMs: 1500 } : {});
  expect(await result).toMatchObject({ ok: false, ...expected });
  expect(await site.control.requests({ host: BETA })).toEqual([]);
  expect(vi.mocked(send).mock.calls.length).toBe(0);
});

it('fail when the line is dead, though their time isn’t over', async () => {
  const connectTo = https.globalAgent.createConnection.bind(https.globalAgent);
  const line = vi.spyOn(https.globalAgent, 'createConnection').mockImplementation((...given) => {
    const socket = connectTo(...given) as Socket;
    socket.once('secureConnect', () => socket.cork());
    return socket;
  });
  const { result } = await upload({ stallMs: 300 });
  expect(await result).toMatchObject({ ok: false, code: 'network' });
  line.mockRestore();
});

it('end when cancelled', async () => {
  await site.control.fault({ method: 'PUT', fault: { instead: 'hold' } });
  const { token, result } = await upload();
  await site.control.waitForRequests({ method: 'PUT' });
  attachmentUpload.cancelUpload(OWNER, token);
  expect(await result).toMatchObject({ code: 'cancelled' });
});

it('never leave half of one save and half of the next at the storage', async () => {
  const { size, mtimeMs: modifiedMs } = statSync(file);
  const outcome = await streamFile({
    url: await presigned(),
    headers: {},
    path: file,
    size,
    modifiedMs,
    timeoutMs: 5000,
    signal: new AbortController().signal,
    onProgress: (loaded) => {
      if (loaded < size / 2) appendFileSync(file, 'more');
    },
  });
  expect(outcome).toEqual({ kind: 'changed' });
});

it.each([
  [
    'there is a proxy',
    () => vi.spyOn(session.prototype, 'resolveProxy').mockResolvedValue('PROXY proxy.example:8080'),
  ],
  [
    'Node finds no way',
    () => {
      https.globalAgent.destroy();
      const nowhere = (): Socket => connect(1, '127.0.0.1');
      return vi.spyOn(https.globalAgent, 'createConnection').mockImplementation(nowhere);
    },
  ],
])('take the app’s own road when %s', async (_name, closeRoad) => {
  const closed = closeRoad();
  const { result } = await upload();
  expect(await result).toEqual({ ok: true, status: 200 });
  expect(vi.mocked(send).mock.calls.length).toBe(1);
  closed.mockRestore();
});
