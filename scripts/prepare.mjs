// Makes a fresh clone usable: the Node version, the dependencies, a Chromium.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { fileURLToPath } from 'node:url';
import { findChromium, isExecutable } from '../dev/chromium.mjs';

/** Its message is the one sentence that the user reads. */
export class SetupError extends Error {}

const root = fileURLToPath(new URL('..', import.meta.url));
const oldestNode = [20, 19];

export async function prepare({ browser }) {
  checkNode(process.versions.node);
  installDependencies();
  return browser ? { LUMIVANE_CHROMIUM: findChromium() ?? installChromium() } : {};
}

export function checkNode(version) {
  const [major = 0, minor = 0] = version.split('.').map(Number);
  if (major > oldestNode[0] || (major === oldestNode[0] && minor >= oldestNode[1])) return;
  throw new SetupError(
    `Install Node.js ${oldestNode.join('.')} or newer; this is version ${version}.`,
  );
}

/** The stamp holds the lock file's digest, so a pull that changes it installs again. */
function installDependencies() {
  const stamp = path.join(root, 'node_modules', '.lumivane-installed');
  const digest = createHash('sha256')
    .update(readFileSync(path.join(root, 'package-lock.json')))
    .update(process.platform + process.arch)
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === digest) return;

  console.error('Installing the dependencies…');
  const windows = process.platform === 'win32';
  // "ci" empties the folder first, which would pull it from under a running app.
  const install = existsSync(path.join(root, 'node_modules')) ? 'install' : 'ci';
  // What npm has kept spares the requests for it, but may be older than a version that is wanted now.
  const isInstalled = [['--prefer-offline', '--loglevel=silent'], ['--loglevel=error']].some(
    (flags) =>
      spawnSync(windows ? 'npm.cmd' : 'npm', [install, '--no-audit', '--no-fund', ...flags], {
        cwd: root,
        stdio: ['ignore', 'inherit', 'inherit'],
        shell: windows,
        // A package that comes as sources is compiled on all cores.
        env: { ...process.env, JOBS: 'max' },
      }).status === 0,
  );
  if (!isInstalled) {
    throw new SetupError(
      'The dependencies could not be installed: check the network connection and run the command again.',
    );
  }
  mkdirSync(path.dirname(stamp), { recursive: true });
  writeFileSync(stamp, digest);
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
