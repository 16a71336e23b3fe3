import { chmodSync, mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildDesktop } from './build';
import { runForPeople, runToExit } from './driver';

let folder: string;

beforeAll(async () => {
  folder = mkdtempSync(path.join(tmpdir(), 'desktop-run-'));
  await buildDesktop(folder);
  writeFileSync(path.join(folder, 'package.json'), '{"name": "Small app", "main": "main.cjs"}');
  writeFileSync(path.join(folder, 'main.cjs'), `(${String(smallApp)})(require);`);
});
afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));

/** Becomes the app's main file, so it may use nothing from outside itself. */
function smallApp(require: NodeJS.Require): void {
  const { app, session } = require('electron') as typeof Electron.CrossProcessExports;
  const say = (text: string): void => console.log(`app: ${text}`);
  process.on('exit', (code) => say(`exit ${code}`));
  process.on('SIGTERM', () => say('a handler that was set while the app loaded'));
  app.on('before-quit', () => say('before-quit'));
  app.on('quit', () => {
    say('quit');
    setTimeout(() => say('a timer ran on'), 0);
    setImmediate(() => say('the event loop ran on'));
  });
  void app.whenReady().then(async () => {
    const { cookies } = session.fromPartition('persist:account');
    const kept = await cookies.get({});
    say(`${kept.length} cookies`);
    const expirationDate = Date.now() / 1000 + 1000;
    const name = `number ${kept.length}`;
    await cookies.set({ url: 'https://site.example', name, value: 'x', expirationDate });
    if (kept.length === 0) process.kill(process.pid, 'SIGTERM');
    else process.kill(process.pid, 'SIGKILL');
  });
}

async function run(home: string): Promise<string[]> {
  const runnerFile = path.join(folder, 'desktop.cjs');
  const { log } = await runToExit({ home, appFolder: folder, runnerFile });
  return log.split('\n').flatMap((line) => (line.startsWith('app: ') ? line.slice(5) : []));
}

it("stops the app's code at its end, and keeps cookies unless it is killed", async () => {
  const home = path.join(folder, 'home');
  expect(await run(home)).toEqual(['0 cookies', 'before-quit', 'exit 0', 'quit']);
  expect(await run(home)).toEqual(['1 cookies']);
  expect(await run(home)).toEqual(['1 cookies']);
});

it('tells why the browser did not start, and no address', async () => {
  const browser = path.join(folder, 'browser');
  writeFileSync(browser, '#!/bin/sh\necho "No usable sandbox" >&2\nexit 3\n');
  chmodSync(browser, 0o755);
  const started = runForPeople({
    home: path.join(folder, 'nowhere'),
    appFolder: folder,
    runnerFile: path.join(folder, 'desktop.cjs'),
    environment: { LUMIVANE_CHROMIUM: browser },
  });
  await expect(started).rejects.toThrow('The app ended at its start with code 1');
  await expect(started.catch((error: Error) => String(error.cause))).resolves.toMatch(
    /code 1\nChromium did not start: .*code 3\nNo usable sandbox\nLUMIVANE_CHROMIUM[^\n]*\napp: exit 1$/,
  );
});
