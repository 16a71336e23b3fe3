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

/** Watches with a program of these lines. */
function watchWith(lines: string): Promise<void> {
  const program = path.join(folder, `${Math.random()}.cjs`);
  writeFileSync(program, lines);
  watcher = new WindowWatcher({ onWindow, onLost, log, program });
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

it('says why it can’t watch', async () => {
  await expect(watchWith('throw new Error("No display")')).rejects.toThrow('No display');
});
