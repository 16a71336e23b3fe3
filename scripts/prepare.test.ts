import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { findChromium } from '../dev/chromium.mjs';
import { checkNode } from './prepare.mjs';

const folder = mkdtempSync(path.join(tmpdir(), 'lumivane-path-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

it.each(['18.20.4', '20.18.3'])('says what to install instead of Node %s', (version) => {
  expect(() => checkNode(version)).toThrow(
    `Install Node.js 20.19 or newer; this is version ${version}.`,
  );
});

it.each(['20.19.0', '22.0.0'])('takes Node %s', (version) => checkNode(version));

it('finds the browser that a setting names, else one on PATH', () => {
  const program = path.join(folder, 'google-chrome');
  writeFileSync(program, '');
  chmodSync(program, 0o755);
  expect(findChromium({ LUMIVANE_CHROMIUM: '/opt/browser' })).toBe('/opt/browser');
  expect([program, '/usr/lib/chromium/chromium']).toContain(findChromium({ PATH: folder }));
});

/** Like some versions of npm, it ends with 0 also when it could install nothing. */
const NPM = `#!/bin/sh
echo "$1" >> asked
[ -z "$ONLINE" ] || { mkdir -p node_modules; echo "$@" > node_modules/.package-lock.json; }
`;
const PREPARE = [
  '--input-type=module',
  '-e',
  "await (await import('./scripts/prepare.mjs')).prepare({}); console.log('ready')",
];

/** A fresh clone, in which this program is npm. */
function makeClone(name: string, npm: string) {
  const clone = path.join(folder, name);
  for (const file of ['scripts/prepare.mjs', 'dev/chromium.mjs'])
    cpSync(file, path.join(clone, file));
  writeFileSync(path.join(clone, 'npm'), npm, { mode: 0o755 });
  const env = { PATH: `${clone}:${process.env.PATH}` };
  const read = (file: string) => readFileSync(path.join(clone, file), 'utf8').trim();
  return { clone, env, read };
}

it('begins anew after an installation that failed, and leaves a sound one alone', () => {
  const { clone, env, read } = makeClone('clone', NPM);
  const start = (lock: string, environment = {}) => {
    writeFileSync(path.join(clone, 'package-lock.json'), lock);
    rmSync(path.join(clone, 'asked'), { force: true });
    const { stdout } = spawnSync(process.execPath, PREPARE, {
      cwd: clone,
      env: { ...env, ...environment },
      encoding: 'utf8',
    });
    return stdout.trim();
  };
  const asked = () => read('asked').split('\n');

  expect(start('{}')).toBe('');
  expect(start('{}', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['ci']);
  // Else NODE_ENV=production leaves out what builds the app.
  expect(read('node_modules/.package-lock.json')).toContain('--include=dev');
  expect(start('{}')).toBe('ready');
  expect(start('{ "changed": true }', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['install']);
  expect(start('{ "changed": "again" }')).toBe('');
  expect(start('{ "changed": "again" }', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['ci']);
  // A busy machine starts none of these programs quickly.
}, 60_000);

it('ends npm with the command, and asks it no second time', async () => {
  const { clone, env, read } = makeClone('interrupted', '#!/bin/sh\necho $1 >> asked\nsleep 60');
  writeFileSync(path.join(clone, 'package-lock.json'), '{}');
  const command = spawn(process.execPath, PREPARE, { cwd: clone, env });
  await vi.waitFor(() => expect(read('asked')).toBe('ci'));
  command.kill('SIGINT');
  // npm writes to the same place, which closes once both have ended.
  await once(command, 'close');
  expect(read('asked')).toBe('ci');
});
