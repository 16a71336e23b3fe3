import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { downloadElectron, findElectron } from './electron-program';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'lumivane-electron-package-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** The `electron` package, with an installer of these lines. */
function download(
  lines: string,
  { ended = new AbortController().signal, patienceMs = 20_000 } = {},
): Promise<string> {
  writeFileSync(path.join(folder, 'install.js'), `const fs = require('node:fs');\n${lines}`);
  return downloadElectron(ended, { folder, patienceMs });
}

it("finds Electron's program once its package has brought it", async () => {
  expect(findElectron(folder)).toBeUndefined();
  const program = await download(`
    fs.mkdirSync(__dirname + '/dist');
    fs.writeFileSync(__dirname + '/dist/some-program', '');
    fs.writeFileSync(__dirname + '/path.txt', 'some-program');
  `);
  expect(program).toBe(path.join(folder, 'dist/some-program'));
  expect(findElectron(folder)).toBe(program);
});

it('says in a few words why there is none', async () => {
  const failure = `console.error(new TypeError('fetch failed').stack); process.exit(1);`;
  await expect(download(failure)).rejects.toThrow(/^fetch failed$/);
  await expect(download('')).rejects.toThrow('its archive holds no program');
});

it('ends a download that nobody wants to wait for, or that has come to a halt', async () => {
  const hang = 'setInterval(() => {}, 1000)';
  await expect(download(hang, { ended: AbortSignal.timeout(50) })).rejects.toThrow();
  const begin = "fs.mkdirSync(require('node:os').tmpdir() + '/download');";
  await expect(download(begin + hang, { patienceMs: 50 })).rejects.toThrow('no more data arrives');
});
