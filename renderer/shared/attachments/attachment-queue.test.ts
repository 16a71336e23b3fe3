// @vitest-environment node
import type { AttachmentItem } from '@common/attachments/records';
import type { FaultRule } from '@dev/site/faults/rules';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { apiClient } from '@shared/api/api-client';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { pendingFileRefs, uploadPercent } from './attachment-items';
import { createAttachmentQueue, type AttachmentQueue } from './attachment-queue';
import { desktopTransport } from './desktop-transport';

const OWNER = 5;
const PUT = { method: 'PUT' };
const ADDRESS = { path: '/projects/api/v1/pendingfiles/presignedurl.json' };

let page: PageOnSite;
let items: AttachmentItem[];
let queue: AttachmentQueue;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  page = await openPageOnSite();
});
beforeEach(async () => {
  await page.begin();
  const { desktop } = page;
  desktop.uploadAttachment.mockImplementation((upload) =>
    attachmentUpload.uploadToken(OWNER, upload, { onProgress: queue.onProgress }),
  );
  desktop.cancelAttachmentUpload.mockImplementation(async (token) =>
    attachmentUpload.cancelUpload(OWNER, token),
  );
  desktop.releaseAttachments.mockImplementation(async (tokens) => {
    attachmentUpload.releaseTokens(OWNER, tokens);
    return true;
  });
  items = [];
  queue = createAttachmentQueue({
    getItems: () => items,
    setItems: (next) => (items = next),
    transport: desktopTransport,
  });
});
afterEach(async () => {
  queue.clear();
  await page.control.clearFaults();
  await settled();
});
afterAll(() => page.stop());

async function registered(count: number) {
  const paths = Array.from({ length: count }, (_, index) =>
    path.join(page.home, `Plan ${index + 1}.txt`),
  );
  for (const file of paths) writeFileSync(file, path.basename(file));
  return (await attachmentUpload.registerPaths(OWNER, paths)).files;
}

async function add(count: number, owner: string | null = null) {
  return queue.add(await registered(count), apiClient.forAccount(page.account), owner);
}

const statuses = () => items.map(({ status }) => status);
const settled = () => vi.waitFor(() => expect(queue.activeCount()).toBe(0), 10_000);

it('sends a file that failed once more, and names that one alone', async () => {
  await page.control.fault({ ...PUT, times: 1, fault: { instead: 'close' } });
  await add(1);
  await settled();
  expect(items).toMatchObject([
    {
      status: 'failed',
      error: "Couldn't upload Plan 1.txt. Check your connection and try again.",
    },
  ]);
  expect(pendingFileRefs(items, page.account.uuid)).toBe('');

  expect(queue.retry(items[0]?.key ?? '')).toBe(true);
  await settled();
  expect(items).toMatchObject([{ status: 'done', loaded: 10, error: '' }]);
  const stored = [...page.world.pendingFiles.values()].filter(({ content }) => content);
  expect(stored.map(({ ref }) => ref)).toEqual([pendingFileRefs(items, page.account.uuid)]);
  expect(queue.retry(items[0]?.key ?? ''), 'what is there stays as it is').toBe(false);
});

it('sends two at a time, and takes back what is removed meanwhile', async () => {
  const held = await page.control.fault({ ...PUT, fault: { instead: 'hold' } });
  await add(3);
  expect(statuses()).toEqual(['uploading', 'uploading', 'queued']);
  expect(items.map((item) => uploadPercent({ ...item, loaded: 4 }))).toEqual([40, 40, 40]);
  await page.control.waitForRequests(PUT, { count: 2 });
  const [first] = items;
  queue.remove(first?.key ?? '');
  await page.control.waitForRequests(PUT, { count: 3 });
  await held.release();
  await settled();
  expect(first, 'a late answer changes nothing').toMatchObject({ status: 'uploading', ref: null });
  expect(items.map(({ name, status }) => [name, status])).toEqual([
    ['Plan 2.txt', 'done'],
    ['Plan 3.txt', 'done'],
  ]);
});

it('uploads nothing for a file that went while its address was asked for', async () => {
  const held = await page.control.fault({ ...ADDRESS, fault: { instead: 'hold' } });
  await add(1);
  await page.control.waitForRequests(ADDRESS);
  queue.clear();
  await held.release();
  await settled();
  expect(page.desktop.uploadAttachment).not.toHaveBeenCalled();
});

it('takes 20 files for the task and for each subtask, and releases the others', async () => {
  await page.control.fault({ ...ADDRESS, fault: { answer: { status: 500 } } });
  const { added, refused } = await add(22);
  expect([added, refused]).toEqual([
    20,
    [
      { name: 'Plan 21.txt', reason: 'limit' },
      { name: 'Plan 22.txt', reason: 'limit' },
    ],
  ]);
  expect(attachmentUpload.tokensOf(OWNER)).toEqual(items.map(({ token }) => token));
  expect((await add(2, 'subtask-1')).added).toBe(2);
  expect([queue.removeOwner('subtask-1'), queue.dropOtherAccounts(page.account.uuid)]).toEqual([
    2, 0,
  ]);
  expect(queue.clear()).toBe(20);
  expect(attachmentUpload.tokensOf(OWNER)).toEqual([]);
});

it.each<[string, FaultRule, string]>([
  [
    'the site is full',
    {
      path: '/projects/api/v3/files/available.json',
      fault: { merge: { available: { bytes: 9 } } },
    },
    'Not enough file storage left on this Lumivane site.',
  ],
  [
    'the person may add no files',
    { ...ADDRESS, fault: { answer: { status: 403 } } },
    'Lumivane refused: you may not have permission to upload files here.',
  ],
  [
    'the service fails',
    { ...ADDRESS, fault: { answer: { status: 500 } } },
    "Couldn't upload Plan 1.txt. Try again in a moment.",
  ],
  [
    'the address comes without its reference',
    { ...ADDRESS, fault: { merge: { ref: null } } },
    "Lumivane didn't return an upload address.",
  ],
  [
    'the storage refuses',
    { ...PUT, fault: { answer: { status: 403 } } },
    'The file storage refused Plan 1.txt. Try again in a moment.',
  ],
])('tells when %s', async (_name, fault, error) => {
  await page.control.fault(fault);
  await add(1);
  await settled();
  expect(items).toMatchObject([{ status: 'failed', ref: null, error }]);
  expect([...page.world.pendingFiles.values()].filter(({ content }) => content)).toEqual([]);
});

it('uploads although nobody knows how much storage is left', async () => {
  await page.control.fault({
    path: '/projects/api/v3/files/available.json',
    fault: { answer: { status: 500 } },
  });
  await add(1);
  await settled();
  expect(statuses()).toEqual(['done']);
});
