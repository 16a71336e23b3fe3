import type { Fault } from '@dev/site/faults/rules';
import { ACME } from '@dev/site/testing';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { ACCOUNT, connectToSite, type ConnectedSite } from '../testing';
import { download } from './download';

const TEXT = 'x'.repeat(200_000);

let site: ConnectedSite;
let folder: string;

beforeAll(async () => {
  site = await connectToSite();
  folder = await mkdtemp(path.join(tmpdir(), 'download-'));
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
});
afterAll(async () => {
  await site.stop();
  await rm(folder, { recursive: true });
});

async function fetchFile(fault: Fault, options: Partial<Parameters<typeof download>[0]> = {}) {
  const answer = { body: TEXT, ...fault.answer };
  await site.control.fault({ path: '/report.txt', fault: { ...fault, answer } });
  return download({
    accountUuid: ACCOUNT,
    url: `https://${ACME}/report.txt`,
    path: path.join(folder, 'report.txt'),
    accepts: ({ status }) => status === 200,
    follows: (address) => address.startsWith('https:'),
    timeoutMs: 5000,
    stallMs: 5000,
    ...options,
  });
}

it('writes the answer as it comes, in the account’s session', async () => {
  const received: (number | null)[][] = [];
  const outcome = await fetchFile(
    {},
    { onProgress: (bytes, whole) => received.push([bytes, whole]) },
  );
  expect(outcome).toMatchObject({ kind: 'saved', bytes: TEXT.length, head: { status: 200 } });
  expect(await readFile(path.join(folder, 'report.txt'), 'utf8')).toBe(TEXT);
  expect(received.at(-1)).toEqual([TEXT.length, TEXT.length]);
  const [request] = await site.control.requests({ path: '/report.txt' });
  expect(request?.headers.cookie).toContain('lv-auth=');
  await rm(path.join(folder, 'report.txt'));
});

const stopped = new AbortController();

it.each<[string, Fault, Parameters<typeof fetchFile>[1]]>([
  ['not-accepted', { answer: { status: 403 } }, {}],
  ['failed', { cutBodyAt: 150_000 }, {}],
  ['stalled', { trickle: { bytes: 1000, everyMs: 400 } }, { stallMs: 200 }],
  ['timed-out', { trickle: { bytes: 1000, everyMs: 50 } }, { timeoutMs: 300 }],
  ['redirected', { answer: { status: 302, headers: { Location: 'http://a.example/' } } }, {}],
  [
    'stopped',
    { trickle: { bytes: 1000, everyMs: 50 } },
    { signal: stopped.signal, onProgress: () => stopped.abort() },
  ],
])('leaves no file when it ends as "%s"', async (kind, fault, options) => {
  expect(await fetchFile(fault, options)).toMatchObject({ kind });
  expect(await readdir(folder)).toEqual([]);
});

it('tells a disk that refuses from a service that does', async () => {
  const outcome = await fetchFile({}, { path: path.join(folder, 'missing', 'report.txt') });
  expect(outcome).toMatchObject({ kind: 'unwritable', error: { code: 'ENOENT' } });
});
