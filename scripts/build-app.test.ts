import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { buildApp } from './build-app';

const folder = mkdtempSync(path.join(tmpdir(), 'lumivane-not-a-build-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('leaves a folder alone that holds other things than a build', async () => {
  const letter = path.join(folder, 'letter.txt');
  writeFileSync(letter, '');
  // As in the checkout, and in many a home.
  mkdirSync(path.join(folder, 'dev'));
  await expect(buildApp({ outFolder: folder })).rejects.toThrow(folder);
  expect(existsSync(letter)).toBe(true);
});
