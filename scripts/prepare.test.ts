import { spawnSync } from 'node:child_process';
import { chmodSync, cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it } from 'vitest';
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
[ -z "$ONLINE" ] || { mkdir -p node_modules; echo > node_modules/.package-lock.json; }
`;

it('begins anew after an installation that failed, and leaves a sound one alone', () => {
  const clone = path.join(folder, 'clone');
  for (const file of ['scripts/prepare.mjs', 'dev/chromium.mjs'])
    cpSync(file, path.join(clone, file));
  writeFileSync(path.join(clone, 'npm'), NPM, { mode: 0o755 });
  const start = (lock: string, environment = {}) => {
    writeFileSync(path.join(clone, 'package-lock.json'), lock);
    rmSync(path.join(clone, 'asked'), { force: true });
    const code = "await (await import('./scripts/prepare.mjs')).prepare({}); console.log('ready')";
    const { stdout } = spawnSync(process.execPath, ['--input-type=module', '-e', code], {
      cwd: clone,
      env: { PATH: `${clone}:${process.env.PATH}`, ...environment },
      encoding: 'utf8',
    });
    return stdout.trim();
  };
  const asked = () => readFileSync(path.join(clone, 'asked'), 'utf8').trim().split('\n');

  expect(start('{}')).toBe('');
  expect(start('{}', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['ci']);
  expect(start('{}')).toBe('ready');
  expect(start('{ "changed": true }', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['install']);
  expect(start('{ "changed": "again" }')).toBe('');
  expect(start('{ "changed": "again" }', { ONLINE: '1' })).toBe('ready');
  expect(asked()).toEqual(['ci']);
});
