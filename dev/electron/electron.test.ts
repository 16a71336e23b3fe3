import { build } from 'esbuild';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { runOnElectron } from './index';
import { electronSwitches } from './switches';

/*
 * Electron's program, as far as the command and its module meet it: loads what `-r` names, then the
 * app; starts a relaunch with the same arguments once it has ended.
 */
const PROGRAM = `#!${process.execPath}
const { EventEmitter } = require('node:events');
const { spawn } = require('node:child_process');
const { appendFileSync } = require('node:fs');
const Module = require('node:module');
const args = process.argv.slice(2);
const paths = {};
let next;
const app = Object.assign(new EventEmitter(), {
  setPath: (name, folder) => { paths[name] = folder; },
  getPath: (name) => paths[name],
  relaunch: (options) => { next = options.args; },
  quit() {
    if (next) spawn(process.argv[1], next, { stdio: 'inherit', detached: true }).unref();
    process.exit();
  },
});
const note = (...words) => appendFileSync(paths.userData + '/notes', words.join(' ') + '\\n');
const shell = { openExternal: async (address) => note('browser', address) };
const load = Module._load;
Module._load = (name, ...rest) => (name === 'electron' ? { app, shell, note, args } : load(name, ...rest));
require(args[args.indexOf('-r') + 1]);
require(args.at(-1));
`;

/** Restarts once, asks for a page outside, and notes the links that it gets. */
const APP = `
const { app, shell, note, args } = require('electron');
note('started');
app.on('second-instance', (_event, argv) => note('link', argv.at(-1)));
app.on('open-url', (_event, link) => note('link', link));
const window = new (require('node:events'))();
app.emit('browser-window-created', {}, window);
if (args.includes('--broken')) process.exit(5);
window.emit('ready-to-show');
if (!args.includes('again')) {
  app.relaunch({ args: ['again', ...args] });
  setTimeout(() => app.quit(), 300);
} else shell.openExternal('https://www.lumivane.example/signup?from=app');
`;

let folder: string;
let moduleFile: string;
const program = (): string => path.join(folder, 'electron');
const notes = async (): Promise<string[]> => {
  const file = path.join(folder, 'home/.config/Some App/notes');
  return existsSync(file) ? (await readFile(file, 'utf8')).trim().split('\n') : [];
};

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'lumivane electron '));
  moduleFile = path.join(folder, 'dev/before-app.cjs');
  await build({
    entryPoints: ['dev/electron/before-app.ts'],
    outfile: moduleFile,
    bundle: true,
    platform: 'node',
    external: ['electron'],
  });
  await mkdir(path.join(folder, 'app'));
  await writeFile(path.join(folder, 'app/index.js'), APP);
  await writeFile(path.join(folder, 'app/package.json'), '{ "productName": "Some App" }');
});
afterEach(() => rm(path.join(folder, 'home'), { recursive: true, force: true }));
afterAll(() => rm(folder, { recursive: true }));

const start = (siteSwitches = ['--some-switch']) =>
  runOnElectron(program(), {
    appFolder: path.join(folder, 'app'),
    moduleFile,
    home: path.join(folder, 'home'),
    siteSwitches,
    loopbackPort: 4321,
    environment: {},
  });

it('keeps the app through a restart, with data of its own, links and an end', async () => {
  await writeFile(program(), PROGRAM, { mode: 0o755 });
  const run = await start();
  await run.drawn;
  let isFinished = false;
  void run.finished.then(() => (isFinished = true));
  const page = 'browser http://www.lumivane.example.localhost:4321/signup?from=app';
  await expect.poll(notes, { timeout: 10_000 }).toEqual(['started', 'started', page]);
  expect(isFinished).toBe(false);

  // The restarted app may be on its way to the command still.
  await expect.poll(() => run.openLink('lumivane://auth?code=1')).toBe(true);
  await expect.poll(notes).toContain('link lumivane://auth?code=1');
  await run.stop();
  expect(isFinished).toBe(true);
  expect(await run.openLink('lumivane://auth?code=2')).toBe(false);
});

it.each([
  ['at its start', `#!${process.execPath}\nprocess.exit(5)`],
  ['before its first window', PROGRAM],
])('says so when Electron ends %s', async (_when, lines) => {
  await writeFile(program(), lines, { mode: 0o755 });
  const run = await start(['--broken']);
  await expect(run.drawn).rejects.toThrow('Electron ended before its first window (5)');
  await run.finished;
});

it.each([
  ['linux', { DISPLAY: ':0', WAYLAND_DISPLAY: 'wayland-0' }, false, ['--ozone-platform=x11']],
  ['linux', { WAYLAND_DISPLAY: 'wayland-0' }, true, ['--no-sandbox']],
  ['darwin', { DISPLAY: ':0' }, false, []],
] as const)('adds what %s with %o needs', (platform, environment, isRoot, switches) => {
  expect(electronSwitches(platform, environment, isRoot)).toEqual([
    '--no-proxy-server',
    ...switches,
  ]);
});
