import type { RegisteredFiles } from '@common/attachments/records';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { EventEmitter } from 'node:events';
import { fileURLToPath } from 'node:url';
import { expect, it, vi } from 'vitest';
import { register } from './attachments';

const main = vi.hoisted(() => ({
  handlers: new Map<string, (event: unknown, ...args: unknown[]) => unknown>(),
}));
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => main.handlers.set(channel, handler),
}));

it('keeps a page’s files, in their order, until the page is gone', async () => {
  register();
  const sender = Object.assign(new EventEmitter(), { id: 41 });
  const ask = async (channel: string, ...args: unknown[]) =>
    (await main.handlers.get(channel)?.({ sender }, ...args)) as RegisteredFiles;

  const path = fileURLToPath(import.meta.url);
  await ask('attachments:add-dropped', [path]);
  const items = [
    { name: '', type: 'image/png', bytes: new Uint8Array([1]) },
    { path },
    { name: 'film.mp4', type: 'video/mp4', size: 60_000_000 },
  ];
  const { files, skipped } = await ask('attachments:add-pasted', { items });
  expect(files.map(({ name }) => name)).toEqual(['pasted-file.png', 'attachments.test.ts']);
  expect(skipped).toMatchObject([{ reason: 'pasted-too-large' }]);

  expect(attachmentUpload.tokensOf(41)).toHaveLength(3);
  sender.emit('destroyed');
  expect(attachmentUpload.tokensOf(41)).toEqual([]);
});
