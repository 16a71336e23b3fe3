// Makes a fresh clone usable: the Node version, the dependencies, a Chromium.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { fileURLToPath } from 'node:url';
import { findChromium, isExecutable } from '../dev/chromium.mjs';

/** Its message is the one sentence that the user reads. */
export class SetupError extends Error {}

const root = fileURLToPath(new URL('..', import.meta.url));
const packages = path.join(root, 'node_modules');
const oldestNode = [20, 19];

export async function prepare({ browser }) {
  checkNode(process.versions.node);
  await installDependencies();
  return browser ? { LUMIVANE_CHROMIUM: getChromium() } : {};
}

export const getChromium = () => findChromium() ?? installChromium();

export function checkNode(version) {
  const [major = 0, minor = 0] = version.split('.').map(Number);
  if (major > oldestNode[0] || (major === oldestNode[0] && minor >= oldestNode[1])) return;
  throw new SetupError(
    `Install Node.js ${oldestNode.join('.')} or newer; this is version ${version}.`,
  );
}

/** The stamp holds the lock file's digest, so a pull that changes it installs again. */
async function installDependencies() {
  const stamp = path.join(packages, '.lumivane-installed');
  const digest = createHash('sha256')
    .update(readFileSync(path.join(root, 'package-lock.json')))
    .update(process.platform + process.arch)
    // Earlier stamps also stand where those for development were left out.
    .update('all packages')
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === digest) return;

  console.error('Installing the dependencies…');
  // npm writes it last. What was left half done it can't go on with.
  const record = path.join(packages, '.package-lock.json');
  // "ci" empties the folder first, which would pull it from under a running app.
  const install = existsSync(record) ? ['install', '--no-save'] : ['ci'];
  rmSync(record, { force: true });
  // What npm has kept spares the requests for it, but may be older than a version that is wanted now.
  const attempts = [
    ['--prefer-offline', '--loglevel=silent', '--fetch-retries=0'],
    ['--loglevel=error', '--fetch-retries=1'],
  ];
  let isInstalled = false;
  for (const flags of attempts) {
    // Some versions of npm end with 0 also when they got nowhere.
    isInstalled ||= (await runNpm([...install, ...flags])) && existsSync(record);
  }
  // npm doesn't notice files that a full disk has cut off.
  const isDiskFull = [root, process.env.npm_config_cache].some(isFull);
  if (!isInstalled || isDiskFull) {
    rmSync(record, { force: true });
    const advice = isDiskFull ? 'make room on the disk' : 'check the network connection';
    throw new SetupError(
      `The dependencies could not be installed: ${advice} and run the command again.`,
    );
  }
  writeFileSync(stamp, digest);
}

function runNpm(options) {
  const windows = process.platform === 'win32';
  // Set before npm starts, or a Ctrl+C in that moment would leave it running.
  const end = () => {
    if (!windows) process.kill(-npm.pid, 'SIGKILL');
    process.exit(1);
  };
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'];
  for (const signal of signals) process.on(signal, end);
  const npm = spawn(
    windows ? 'npm.cmd' : 'npm',
    // NODE_ENV=production would leave out what builds the app.
    [...options, '--include=dev', '--no-audit', '--no-fund'],
    {
      cwd: root,
      stdio: ['ignore', 'inherit', 'inherit'],
      shell: windows,
      // In a group of its own, which can be ended as a whole: npm itself goes on after Ctrl+C.
      detached: !windows,
      // A package that comes as sources is compiled on all cores.
      env: { ...process.env, JOBS: 'max' },
    },
  );
  return new Promise((resolve) => {
    npm.once('error', () => resolve(false));
    npm.once('close', (code) => {
      for (const signal of signals) process.off(signal, end);
      resolve(code === 0);
    });
  });
}

/** With less room left, not even the app could be built. */
function isFull(folder) {
  if (!folder || !existsSync(folder)) return false;
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize < 50_000_000;
}

function installChromium() {
  const mayInstall = process.platform === 'linux' && process.getuid?.() === 0;
  if (mayInstall && isOnPath('apt-get')) {
    console.error('Installing Chromium…');
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    };
    spawnSync('apt-get', ['update', '-qq'], quiet);
    spawnSync(
      'apt-get',
      ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-liberation'],
      quiet,
    );
    const installed = findChromium();
    if (installed) return installed;
  }
  throw new SetupError(
    process.platform === 'linux'
      ? 'Install Chromium (the package "chromium") and run the command again.'
      : 'Install Chromium or Chrome and run the command again.',
  );
}

function isOnPath(name) {
  return (process.env.PATH ?? '')
    .split(path.delimiter)
    .some((folder) => isExecutable(path.join(folder, name)));
}
