import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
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
