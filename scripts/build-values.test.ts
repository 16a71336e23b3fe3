import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it } from 'vitest';

const folder = mkdtempSync(path.join(tmpdir(), 'lumivane-build-values-'));
afterAll(() => rmSync(folder, { recursive: true }));

it.each([
  ['is missing', undefined, 'no such file'],
  ['is cut off', '{ "serviceDomain": "own', 'JSON'],
  ['misspells a name', '{ "analytics": { "dataHosts": "https://own.test" } }', '"dataHosts"'],
  ['has one value for many', '{ "signInRelayHosts": "own.test" }', '"signInRelayHosts"'],
  ['has an address for a domain', '{ "serviceDomain": "https://own.test" }', '"serviceDomain"'],
  ['leaves hosts out', '{ "serviceDomain": "" }', 'it lacks serviceDomain, serviceDomainEU, '],
])('packs nothing with a file that %s', (name, text, reason) => {
  const file = path.join(folder, `${name}.json`);
  if (text) writeFileSync(file, text);
  const { status, stderr } = spawnSync(
    process.execPath,
    ['--import', 'tsx', 'scripts/build-values.ts'],
    { env: { ...process.env, LUMIVANE_BUILD: file }, encoding: 'utf8' },
  );
  expect(stderr).toMatch(
    /^Correct the file that LUMIVANE_BUILD names and run the command again: .*\n$/,
  );
  expect(stderr).toContain(reason);
  expect(status).toBe(1);
});
