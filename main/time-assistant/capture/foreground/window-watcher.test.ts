import { utilityProcess, type UtilityProcess } from 'electron';
import { build } from 'esbuild';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';

import { WindowWatcher } from './window-watcher';

let folder: string;
let watcher: WindowWatcher;
beforeAll(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'window-watcher-'));
});
afterEach(() => watcher.rest());
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const log = vi.fn();
const onWindow = vi.fn();
const onLost = vi.fn();
const onPermission = vi.fn();

/** Watches with a program of these lines. */
function watchWith(lines: string): Promise<void> {
  const program = path.join(folder, `${Math.random()}.cjs`);
  writeFileSync(program, lines);
  return watchWithProgram(program);
}

function watchWithProgram(program: string): Promise<void> {
  watcher = new WindowWatcher({ onWindow, onLost, onPermission, log, program });
  return watcher.watch();
}

it('is back seconds after a crash, without a word of the windows in the log', async () => {
  await watchWith(`
    process.parentPort.postMessage({ title: 'Secret ' + process.pid });
    process.parentPort.on('message', () => {
      console.error('Secret failure');
      process.abort();
    });
  `);
  watcher.tellCurrent();
  await vi.waitFor(() => expect(onLost).toHaveBeenCalledOnce(), 5000);
  await vi.waitFor(() => expect(onWindow).toHaveBeenCalledTimes(2), 5000);
  const [[first], [second]] = onWindow.mock.calls as [[unknown], [unknown]];
  expect(second).not.toEqual(first);
  expect(log).toHaveBeenCalled();
  expect(JSON.stringify(log.mock.calls)).not.toContain('Secret');
});

it('lets the app live when the engine of its process gives up', async () => {
  const fork = vi.spyOn(utilityProcess, 'fork');
  await watchWith('process.parentPort.postMessage(null)');
  const watching = fork.mock.results[0]?.value as UtilityProcess;
  fork.mockRestore();
  expect(() => watching.emit('error', 'FatalError', 'v8::HandleScope', '{}')).not.toThrow();
});

it('says why it can’t watch', async () => {
  await expect(watchWith('throw new Error("No display")')).rejects.toThrow('No display');
});

/** The package as it is on macOS: a process that hasn't asked for the permission gets no titles. */
const MAC_PACKAGE = `
  const { existsSync, writeFileSync } = require('node:fs');
  let mayReadTitles = false;
  exports.ActiveWindow = {
    initialize() {},
    getActiveWindow: () => ({ application: 'Safari', title: mayReadTitles ? 'News' : '', icon: '' }),
    requestPermissions: () => (mayReadTitles = true),
  };
  const crashed = __filename + '.crashed';
  if (!existsSync(crashed)) setTimeout(() => {
    writeFileSync(crashed, '');
    process.abort();
  }, 500);
`;

it('learns the titles on macOS, also after a crash', async () => {
  onWindow.mockClear();
  const standIn = path.join(folder, 'active-window.cjs');
  writeFileSync(standIn, MAC_PACKAGE);
  const program = path.join(folder, 'watch.cjs');
  await build({
    entryPoints: [path.join(import.meta.dirname, 'watch-process.ts')],
    outfile: program,
    bundle: true,
    platform: 'node',
    alias: { '@paymoapp/active-window': standIn },
    define: { 'process.platform': '"darwin"' },
  });
  await watchWithProgram(program);
  const titled = expect.objectContaining({ title: 'News' }) as unknown;
  await vi.waitFor(() => expect(onWindow).toHaveBeenLastCalledWith(titled), 15_000);
  expect(onPermission).toHaveBeenCalledWith(true);
});
