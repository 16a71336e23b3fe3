import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { runControl } from '@dev/desktop/controls';
import type { ShownDialog } from '@dev/desktop/electron/system/dialog';
import { takePendingRestore } from '@main/data/backup';
import { DataManager } from '@main/data/data-manager';
import { followTyping } from '@main/shared/typing-rest';
import type { IpcContext } from '@main/shell/contexts';
import { app, BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { register } from './backup';

const handlers = vi.hoisted(() => new Map<string, (...args: unknown[]) => unknown>());
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
}));
const ask = async (channel: string, argument?: object): Promise<unknown> =>
  handlers.get(channel)?.({ sender: {} }, ...(argument ? [argument] : []));
const dialogs = async (): Promise<ShownDialog[]> =>
  (await runControl('dialogs.read', [])) as ShownDialog[];

let folder: string;
const requestUserQuit = vi.fn(async () => true);
let dataManager: DataManager;

beforeEach(async () => {
  vi.spyOn(BrowserWindow, 'fromWebContents').mockReturnValue(null);
  folder = await mkdtemp(path.join(tmpdir(), 'backup-ipc-'));
  vi.spyOn(app, 'getPath').mockImplementation((name) => path.join(folder, name));
  dataManager = new DataManager(path.join(folder, 'data'));
  await dataManager.open();
  await dataManager.addTimer({ _id: 'timer' });
  // What these handlers use of the context.
  const context = { dataManager, sessionManager: {}, requestUserQuit };
  register(context as unknown as IpcContext);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(folder, { recursive: true, force: true });
});

it('saves where the user says, and restores after a restart', async () => {
  const filePath = path.join(folder, 'mine.json');
  await runControl('dialogs.answerNext', [{ kind: 'save', filePath: null }]);
  expect(await ask('backup-create')).toEqual({ canceled: true });
  await runControl('dialogs.answerNext', [{ kind: 'save', filePath }]);
  expect(await ask('backup-create', { encrypt: false })).toMatchObject({ ok: true, timers: 1 });

  await runControl('dialogs.answerNext', [{ kind: 'open', filePaths: [filePath] }]);
  expect(await ask('backup-inspect')).toMatchObject({ ok: true, filePath, encrypted: false });
  expect((await dialogs()).at(-1)?.options).toMatchObject({ defaultPath: folder });

  const inFront = vi.spyOn(BrowserWindow, 'getFocusedWindow');
  followTyping();
  const restore = async () => {
    await runControl('dialogs.answerNext', [{ kind: 'message', button: 'Restart now' }]);
    const shown = await dialogs();
    inFront.mockReturnValue(null);
    const applied = ask('backup-apply', { filePath });
    await vi.waitFor(() => expect(inFront).toHaveBeenCalled());
    // They have gone elsewhere while it was prepared.
    expect(await dialogs()).toEqual(shown);
    inFront.mockReset().mockReturnValue({} as BrowserWindow);
    app.emit('browser-window-focus', {}, {} as BrowserWindow);
    return applied;
  };
  // Asked about what would be lost, they keep the app open.
  requestUserQuit.mockResolvedValueOnce(false);
  expect(await restore()).toMatchObject({ ok: true, restarts: false });
  expect(takePendingRestore()).toBeNull();
  requestUserQuit.mockRejectedValueOnce(new Error('A window was closed meanwhile'));
  expect(await restore()).toMatchObject({ ok: false });
  expect(takePendingRestore()).toBeNull();
  expect(await restore()).toMatchObject({ ok: true, timers: 1, restarts: true });

  await dataManager.addTimer({ _id: 'later' });
  const relaunch = vi.spyOn(app, 'relaunch').mockReturnValue();
  const exit = vi.spyOn(app, 'exit').mockReturnValue();
  await takePendingRestore()?.commit();
  expect(relaunch).toHaveBeenCalledBefore(exit);
  const restarted = new DataManager(path.join(folder, 'data'));
  await restarted.open();
  expect(await restarted.loadTimers()).toMatchObject([{ _id: 'timer' }]);
  expect(takePendingRestore()).toBeNull();
});

it('answers with the reason when there is nothing to restore', async () => {
  const foreign = path.join(folder, 'photo.json');
  await writeFile(foreign, '{}');
  expect(await ask('backup-apply', {})).toEqual({ ok: false, error: 'No backup file given.' });
  expect(await ask('backup-apply', { filePath: foreign })).toEqual({
    ok: false,
    error: 'That file is not a Lumivane Desktop backup.',
  });
  expect(await readdir(folder)).not.toContain('userData');
});
