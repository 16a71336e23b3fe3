import { messageOf } from '@common/errors/message-of';
import { runForPeople } from '@dev/desktop/driver';
import { openLink } from '@dev/desktop/driver/open-link';
import { runOnElectron } from '@dev/electron';
import { writeLivedInProfile } from '@dev/profile/lived-in-profile';
import { startSite, type Site } from '@dev/site';
import { openLoopback } from '@dev/site/loopback';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { buildApp } from './build-app';
import { CtrlC } from './ctrl-c';
import { downloadElectron, findElectron, hasDisplay } from './electron-program';
import { localFolder } from './paths';
import { getChromium } from './prepare.mjs';

/** A running app, whatever it runs on. */
interface Run {
  finished: Promise<void>;
  /** Lets the app save and quit. */
  stop: () => Promise<void>;
  /** Hands over a link of the app's own scheme; false = no app takes it. */
  openLink: (link: string) => Promise<boolean>;
}

const folderOf = (name: string): string => path.join(localFolder, name);
/** Apart from `dist`, which tests build anew while the app runs. */
const buildFolder = folderOf('build');
const runningFile = folderOf('running.json');

const OPTIONS = ['--fresh', '--reset'];
/** Links of the app's own scheme reach it through us, so it needs no claim to them. */
const APP_ENVIRONMENT = {
  LV_BROWSER_SIGN_IN_TEST: '1',
  // The site takes any.
  LV_DESKTOP_AUTH_CLIENT_ID: '0'.repeat(40),
};

await start(process.argv.slice(2)).catch((error: unknown) => {
  console.error(messageOf(error));
  process.exitCode = 1;
});
process.exit();

async function start(options: string[]): Promise<void> {
  const unknown = options.find((option) => !OPTIONS.includes(option));
  if (unknown) {
    throw new Error(
      `Leave out "${unknown}": npm start knows only "-- ${OPTIONS.join('" and "-- ')}".`,
    );
  }
  const ctrlC = new CtrlC();
  const running = findRunning();
  if (running) {
    console.log(
      running.shownAt ? `The app runs already: ${running.shownAt}` : 'The app runs already.',
    );
    if (options.length === 0) return;
    throw new Error(`End it first, then start it with ${options.join(' ')}.`);
  }
  claimFolder();
  let site: Site | undefined;
  try {
    const program = await getElectron(ctrlC);
    console.log('Building the app…');
    // There is nothing to save yet.
    const isBuilt = await Promise.race([build().then(() => true), ctrlC.asked]);
    if (!isBuilt) return;
    if (options.includes('--reset')) {
      for (const folder of ['site', 'home', 'home-electron']) remove(folderOf(folder));
    }
    site = await startSite({ folder: folderOf('site'), keepsWorld: true });
    const run = await runApp(site, { program, isFresh: options.includes('--fresh'), ctrlC });
    await Promise.race([run.finished, ctrlC.asked]);
    await run.stop();
  } finally {
    await site?.stop();
    rmSync(runningFile, { force: true });
  }
}

interface RunningStart {
  processId: number;
  /** Where a browser shows the app, once it does. Whoever knows it controls the app. */
  shownAt?: string;
}

/** Two runs would share one profile and one build. */
function findRunning(): RunningStart | undefined {
  try {
    const other = JSON.parse(readFileSync(runningFile, 'utf8')) as RunningStart;
    return isAlive(other.processId) ? other : undefined;
  } catch {
    // None ran, or it was cut off.
    return undefined;
  }
}

function claimFolder(shownAt?: string): void {
  mkdirSync(localFolder, { recursive: true });
  const running: RunningStart = { processId: process.pid, shownAt };
  writeFileSync(runningFile, JSON.stringify(running), { mode: 0o600 });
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

function remove(folder: string): void {
  rmSync(folder, { recursive: true, force: true });
}

/** The first run finds the seeded person signed in; later ones go on with what is there. */
function signIn(home: string, { world }: Site): void {
  if (existsSync(path.join(home, '.config/LumivaneTimer/timer.db'))) return;
  writeLivedInProfile(home, world);
}

/** Electron's program, where its windows can be seen; nothing when the app has to do without. */
async function getElectron(ctrlC: CtrlC): Promise<string | undefined> {
  if (!hasDisplay()) return undefined;
  const installed = findElectron();
  if (installed || process.env.CI) return installed;
  console.log("Downloading Electron's program, once for all. Ctrl+C goes on without it.");
  return ctrlC.endsOnly((ended) =>
    downloadElectron(ended).catch((error: unknown) => {
      const why = ended.aborted ? '' : ` It could not be downloaded: ${messageOf(error)}.`;
      console.log(`The app runs on Chromium, without Electron's program.${why}`);
      return undefined;
    }),
  );
}

interface RunOptions {
  program: string | undefined;
  isFresh: boolean;
  ctrlC: CtrlC;
}

async function runApp(site: Site, { program, isFresh, ctrlC }: RunOptions): Promise<Run> {
  let run: Run | undefined;
  const loopback = await openLoopback(
    site,
    (link) => run?.openLink(link) ?? Promise.resolve(false),
  );
  const appFolder = path.join(buildFolder, 'app');
  const prepareHome = (name: string): string => {
    const home = folderOf(isFresh ? 'fresh' : name);
    if (isFresh) remove(home);
    else signIn(home, site);
    return home;
  };

  /** Answers why there is no window, if there is none. */
  const startElectron = async (
    electron: string,
    environment: Record<string, string> = {},
  ): Promise<string | undefined> => {
    const started = await runOnElectron(electron, {
      appFolder,
      moduleFile: path.join(buildFolder, 'dev/before-app.cjs'),
      // Neither program can read the cookies that the other one has stored.
      home: prepareHome('home-electron'),
      siteSwitches: site.browserSwitches,
      loopbackPort: loopback.port,
      environment: { ...APP_ENVIRONMENT, ...environment },
    });
    run = started;
    return Promise.race([started.drawn, ctrlC.asked]).then(() => undefined, messageOf);
  };

  let problem = program && (await startElectron(program));
  if (program && problem && process.platform === 'linux') {
    // Some systems forbid the sandbox to programs that none of their packages has brought.
    console.log(`${problem} Trying once without its sandbox.`);
    problem = await startElectron(program, { ELECTRON_DISABLE_SANDBOX: '1' });
  }
  if (run && !problem) {
    console.log('The app runs on Electron. Ctrl+C ends it.');
  } else {
    if (problem) console.log(`${problem} The app runs on Chromium instead.`);
    getChromium();
    const shown = await runForPeople({
      home: prepareHome('home'),
      appFolder,
      runnerFile: path.join(buildFolder, 'dev/desktop.cjs'),
      relaunches: 'start',
      environment: APP_ENVIRONMENT,
      site: { ...site.endpoint, loopbackPort: loopback.port },
    });
    run = { ...shown, openLink: (link) => openLink(shown.address, link) };
    claimFolder(shown.address);
    console.log(`Open the app in a browser: ${shown.address}\nCtrl+C ends it.`);
  }
  console.log(`To sign in, use ${MAIN_EMAIL} with any password.`);
  return run;
}
