import type { IpcContext } from '@main/shell/contexts';
import { beforeEach, expect, it, vi } from 'vitest';
import { register } from './document-editor';

const handlers = vi.hoisted(
  () => new Map<string, (event: object, ...args: unknown[]) => unknown>(),
);
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
  listen: () => undefined,
}));

const capabilities = { documentEditor: true };
const service = {
  upload: vi.fn((id: string) => Promise.resolve({ success: false, error: `No file "${id}"` })),
  resolveConflict: vi.fn(() => Promise.resolve({ success: true })),
  finish: () => Promise.reject(new Error("ENOENT: no file '/home/nora/Plan.txt'")),
};

const ask = (operation: string, ...args: unknown[]): unknown =>
  handlers.get(`document-editor:${operation}`)?.({ sender: {} }, ...args);

beforeEach(() => {
  capabilities.documentEditor = true;
  vi.clearAllMocks();
  // What these operations use of both.
  register({ capabilities, documentEditorService: service } as unknown as IpcContext);
});

it.each([
  ['upload', ['x'.repeat(64)], `No file "${'x'.repeat(64)}"`],
  ['upload', ['x'.repeat(65)], 'No file ""'],
  ['upload', [7], 'No file ""'],
  ['resolve-conflict', ['a', 'Upload'], 'Unknown choice.'],
  ['finish', ['a'], "ENOENT: no file '<path>'"],
])('answers %s of %j with a sentence', async (operation, args, error) => {
  expect(await ask(operation, ...args)).toEqual({ success: false, error });
  expect(service.resolveConflict).not.toHaveBeenCalled();
});

it('does nothing while the document editor is off', async () => {
  capabilities.documentEditor = false;
  expect(ask('get-state')).toMatchObject({ enabled: false, entries: [] });
  const error = 'The Document Editor is turned off.';
  expect(await ask('upload', 'a')).toEqual({ success: false, error });
  expect(service.upload).not.toHaveBeenCalled();
});
