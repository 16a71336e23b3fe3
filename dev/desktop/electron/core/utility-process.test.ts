import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { utilityProcess } from './utility-process';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'utility-'));
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

function script(name: string, text: string): string {
  const file = path.join(folder, name);
  writeFileSync(file, text);
  return file;
}

it('exchanges messages with the app, also those sent before it runs', async () => {
  const child = utilityProcess.fork(
    script(
      'echo.cjs',
      `process.parentPort.on('message', ({ data }) =>
        process.parentPort.postMessage([data, process.type, process.argv.slice(1)]));`,
    ),
    ['--quiet'],
  );
  expect(child.pid).toBeUndefined();
  child.postMessage(new Map([['title', new Date(5)]]));
  const [answer] = (await once(child, 'message')) as unknown[];
  const file = path.join(folder, 'echo.cjs');
  expect(answer).toEqual([new Map([['title', new Date(5)]]), 'utility', [file, '--quiet']]);
  expect(child.pid).toBeTypeOf('number');
  expect(() => child.postMessage(() => undefined)).toThrow('could not be cloned');

  const exit = once(child, 'exit');
  expect(child.kill()).toBe(true);
  expect(await exit).not.toEqual([0]);
  expect(child.pid).toBeUndefined();
  expect(child.kill()).toBe(false);
});

it.each([
  ['code.mjs', 'console.log("told"); process.exitCode = 3;', 3, 'told\n'],
  ['empty.cjs', '', 0, ''],
  ['broken.cjs', 'throw new Error("no")', 1, ''],
])('tells how %s ended', async (name, text, code, output) => {
  const child = utilityProcess.fork(script(name, text), [], { stdio: 'pipe' });
  const told: string[] = [];
  child.stdout?.on('data', (chunk: Buffer) => told.push(String(chunk)));
  expect(await once(child, 'exit')).toEqual([code]);
  expect(told.join('')).toBe(output);
});
