import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME } from '@dev/site/testing';
import { build } from 'esbuild';
import { fork, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import type { DocumentEditorRow, DocumentEditorState } from '@common/document-editor/records';
import { EditorScene, sha256 } from './testing';
import type { Call } from './testing-process';

const NAME = 'Workshop agenda.md';

let scene: EditorScene;
let program: string;
let running: ChildProcess;

beforeAll(async () => {
  scene = await EditorScene.begin();
  program = path.join(scene.site.home, 'editor.cjs');
  await build({
    entryPoints: [path.join(import.meta.dirname, 'testing-process.ts')],
    outfile: program,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    alias: { electron: './dev/desktop/electron/index.ts' },
    external: ['playwright-core'],
  });
});
beforeEach(async () => {
  await scene.reset();
  // The one of the scene only keeps the folders' names.
  await scene.service.stop();
  await start();
});
afterEach(() => kill());
afterAll(() => scene.end());

async function start(): Promise<void> {
  const { session } = await scene.site.control.signIn(ACME, MAIN_EMAIL);
  running = fork(program, [session.token]);
  await once(running, 'message');
}

async function kill(): Promise<void> {
  if (running.exitCode !== null || running.signalCode !== null) return;
  running.kill('SIGKILL');
  await once(running, 'exit');
}

async function call(operation: Call['operation'], argument = ''): Promise<unknown> {
  running.send({ operation, argument } satisfies Call);
  const [{ result }] = (await once(running, 'message')) as [{ result: unknown }];
  return result;
}

const state = async (): Promise<DocumentEditorState> =>
  (await call('getState')) as DocumentEditorState;

/** Kills the app while the service has this request and keeps its answer back. */
async function killDuring({ isStored = false, ...rule }: Moment): Promise<() => Promise<void>> {
  const { control } = scene.site;
  await control.clearRequests();
  await control.fault({ ...rule, fault: { instead: 'hold', stored: isStored } });
  return async (): Promise<void> => {
    await control.waitForRequests(rule, { count: (rule.skip ?? 0) + 1 });
    await kill();
    await control.clearFaults();
  };
}

async function edit(): Promise<DocumentEditorRow> {
  const { id } = await scene.fileNamed(NAME);
  expect(await call('openLink', scene.linkTo(id))).toMatchObject({ success: true });
  const [row] = (await state()).entries;
  if (!row) throw new Error('Nothing is being edited');
  return row;
}

interface Moment {
  method: string;
  path: string;
  skip?: number;
  isStored?: boolean;
}

const RECORD = { method: 'GET', path: '/projects/api/v3/files/*.json' };
const UPLOAD: [string, Moment][] = [
  ['asks for newer versions', RECORD],
  ['asks where to send the bytes', { method: 'GET', path: '*/presignedurl.json' }],
  ['sends the bytes', { method: 'PUT', path: '/lumivane-uploads/*' }],
  ['asks for the version', { method: 'POST', path: '/files/*.json' }],
  ['waits to hear of the version', { method: 'POST', path: '/files/*.json', isStored: true }],
];

it.each(UPLOAD)('a save goes up once, though the app dies when it %s', async (_step, moment) => {
  const { localPath } = await edit();
  const killed = await killDuring(moment);
  writeFileSync(localPath, 'Saved');
  await killed();
  await start();
  await vi.waitFor(async () => {
    expect((await state()).entries).toMatchObject([{ status: 'synced', version: 2 }]);
  });
  expect((await scene.versions(NAME)).slice(1)).toEqual([sha256('Saved')]);
});

it.each<[string, Moment]>([
  ['asks for the file', RECORD],
  ['downloads it', { method: 'GET', path: '*/download' }],
])('a file opens after all, though the app dies when it %s', async (_step, moment) => {
  const { id } = await scene.fileNamed(NAME);
  const killed = await killDuring(moment);
  running.send({ operation: 'openLink', argument: scene.linkTo(id) } satisfies Call);
  await killed();
  await start();
  expect((await state()).entries).toEqual([]);
  // Colleagues may have it until then.
  await vi.waitFor(async () => expect((await scene.fileNamed(NAME)).lockedById).toBeUndefined());
  const { localPath } = await edit();
  expect(sha256(readFileSync(localPath, 'utf8'))).toBe((await scene.versions(NAME)).at(-1));
});

it.each<[string, Moment]>([
  ...UPLOAD,
  ['asks for the lock', { ...RECORD, skip: 3 }],
  ['gives the lock back', { method: 'PUT', path: '*/unlock.json' }],
])('Done loses nothing, though the app dies when it %s', async (_step, moment) => {
  const { id, localPath } = await edit();
  const killed = await killDuring(moment);
  writeFileSync(localPath, 'Saved');
  running.send({ operation: 'finish', argument: id } satisfies Call);
  await killed();
  await start();
  await vi.waitFor(async () => {
    expect((await scene.versions(NAME)).slice(1)).toEqual([sha256('Saved')]);
  });
  // It is still in the window, and gives its lock back when Done is clicked again.
  expect(await call('finish', id)).toEqual({ success: true, warning: null });
  expect((await scene.fileNamed(NAME)).lockedById).toBeUndefined();
  expect([existsSync(localPath), (await state()).entries]).toEqual([false, []]);
});
