import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';

const folder = mkdtempSync(path.join(tmpdir(), 'lumivane-not-a-build-'));
afterAll(() => rmSync(folder, { recursive: true }));

// The real one would be gone if this failed.
vi.doMock('./paths', () => ({ root: path.join(folder, 'work/app/') }));
const { buildApp } = await import('./build-app');

it.each([
  ['other things than a build', 'home', 'letter.txt'],
  ['the checkout', 'work', 'app/package.json'],
])('leaves a folder alone that holds %s', async (_what, name, held) => {
  const outFolder = path.join(folder, name);
  // As in the checkout, and in many a home.
  for (const part of ['app', 'dev']) mkdirSync(path.join(outFolder, part), { recursive: true });
  writeFileSync(path.join(outFolder, held), '');
  await expect(buildApp({ outFolder })).rejects.toThrow(outFolder);
  expect(existsSync(path.join(outFolder, held))).toBe(true);
});
