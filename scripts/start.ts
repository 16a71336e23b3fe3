import { messageOf } from '@common/errors/message-of';
import { runForPeople } from '@dev/desktop/driver';
import { writeProfile } from '@dev/profile/signed-in-profile';
import { startSite, type Site } from '@dev/site';
import { mainPersonOf } from '@dev/site/seed/main-person';
import type { Session } from '@dev/site/world/records';
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { buildApp } from './build-app';
import { findElectron } from './electron-program';
import { localFolder } from './paths';

/** A running app, whatever it runs on. */
interface Run {
  finished: Promise<void>;
  /** Lets the app save and quit. */
  stop: () => Promise<void> | void;
}

const folderOf = (name: string): string => path.join(localFolder, name);
/** Apart from `dist`, which tests build anew while the app runs. */
const buildFolder = folderOf('build');
const runningFile = folderOf('running.pid');
const sessionsFile = folderOf('site/sessions.json');

await start(process.argv.slice(2)).catch((error: unknown) => {
  console.error(messageOf(error));
  process.exitCode = 1;
});
process.exit();

async function start(options: string[]): Promise<void> {
  const unknown = options.find((option) => option !== '--fresh');
  if (unknown) throw new Error(`Leave out "${unknown}": npm start knows only "-- --fresh".`);
  const isFresh = options.length > 0;
  const stopAsked = waitForStop();
  claimFolder();
  let site: Site | undefined;
  try {
    await build();
    site = await startSite({ folder: folderOf('site') });
    site.world.signIns.takeUpSessions(readSessions());
    const home = isFresh ? emptyHome() : signedInHome(site);
    const run = await runApp(home, site);
    await Promise.race([run.finished, stopAsked]);
    await run.stop();
  } finally {
    if (site) {
      keepSessions(site);
      await site.stop();
    }
    rmSync(runningFile, { force: true });
  }
}

/** Completes when the terminal asks to end, in whichever way. */
function waitForStop(): Promise<void> {
  return new Promise((resolve) => {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
      process.on(signal, () => resolve());
    }
  });
}

/** Two runs would share one profile and one build. */
function claimFolder(): void {
  const other = existsSync(runningFile) ? Number(readFileSync(runningFile, 'utf8')) : 0;
  if (other > 0 && isAlive(other)) {
    throw new Error(`The app runs already: end process ${other} before you start it again.`);
  }
  mkdirSync(localFolder, { recursive: true });
  writeFileSync(runningFile, String(process.pid));
}

function isAlive(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}

async function build(): Promise<void> {
  try {
    await buildApp({ outFolder: buildFolder });
  } catch (error) {
    const advice = 'The build failed: mend what it names, then start again.';
    throw new Error(`${messageOf(error)}\n${advice}`, { cause: error });
  }
}

function emptyHome(): string {
  const home = folderOf('fresh');
  rmSync(home, { recursive: true, force: true });
  return home;
}

/** The first run finds the seeded person signed in; later ones go on with what is there. */
function signedInHome(site: Site): string {
  const home = folderOf('home');
  if (existsSync(path.join(home, '.config/LumivaneTimer/timer.db'))) return home;
  const [installation] = site.world.installations;
  if (installation) writeProfile(home, site.world, { people: [mainPersonOf(installation)] });
  keepSessions(site);
  return home;
}

/** The site forgets everything when it stops; who is signed in stays so all the same. */
function keepSessions(site: Site): void {
  const sessions = JSON.stringify(site.world.signIns.allSessions());
  writeFileSync(sessionsFile, sessions, { mode: 0o600 });
}

function readSessions(): Session[] {
  return existsSync(sessionsFile)
    ? (JSON.parse(readFileSync(sessionsFile, 'utf8')) as Session[])
    : [];
}

async function runApp(home: string, site: Site): Promise<Run> {
  const appFolder = path.join(buildFolder, 'app');
  const electron = findElectron();
  if (electron) return runOnElectron(electron, { appFolder, home, site });
  const run = await runForPeople({
    home,
    appFolder,
    runnerFile: path.join(buildFolder, 'dev/desktop.cjs'),
    relaunches: 'start',
    site: site.endpoint,
  });
  console.log(`Open the app in a browser: ${run.address}\nCtrl+C ends it.`);
  return run;
}

function runOnElectron(
  program: string,
  { appFolder, home, site }: { appFolder: string; home: string; site: Site },
): Run {
  // Where each system's programs look for the folder that they keep their data in.
  const folders = { XDG_CONFIG_HOME: path.join(home, '.config'), CFFIXED_USER_HOME: home };
  const app = spawn(program, [...site.browserSwitches, appFolder], {
    stdio: 'inherit',
    env: { ...process.env, ...folders },
  });
  const finished = new Promise<void>((resolve, reject) => {
    app.once('error', reject);
    app.once('exit', () => resolve());
  });
  console.log('The app runs on Electron. Ctrl+C ends it.');
  return {
    finished,
    async stop() {
      app.kill('SIGTERM');
      await finished;
    },
  };
}
