import { run } from './start-browser';
import { spawn } from 'node:child_process';
import Module from 'node:module';
import path from 'node:path';
import * as electron from './electron';
import type { BlockingPipe } from './electron/core/blocking-pipe';
import { currentEngine } from './electron/core/engine';
import { allSessions } from './electron/core/sessions/session';
import { endUtilityProcesses } from './electron/core/utility-process';
import { startControlServer } from './server';
import { inheritedStdio } from './server/owner';
import { readSettings } from './settings';

/** Runs a built app on this desktop: `node desktop.cjs <app folder> [arguments of the app]`. */

const { app } = electron;

/** An export that the desktop lacks names itself, instead of failing somewhere as "undefined". */
const loudElectron = new Proxy(electron, {
  get(module, name) {
    if (name in module || typeof name === 'symbol' || name === '__esModule')
      return Reflect.get(module, name) as unknown;
    throw new Error(`This desktop has no electron.${name}`);
  },
});

type Load = (request: string, ...rest: unknown[]) => unknown;
const loader = Module as unknown as { _load: Load };
const load = loader._load;
loader._load = (request, ...rest) =>
  /^electron(\/main|\/common)?$/.test(request) ? loudElectron : load(request, ...rest);

/** Starts the runs that the app asked to follow this one. */
function startAgain(): void {
  const { isPackaged, relaunches } = readSettings(process.env);
  if (relaunches === 'record') return;
  for (const { args } of app.relaunches) {
    const appArguments = isPackaged ? args : args.slice(1);
    const command = [run.runnerFile, run.appFolder, ...appArguments];
    spawn(process.execPath, command, { detached: true, stdio: inheritedStdio() }).unref();
  }
}

/**
 * The app's code has had its last turn: from here on nothing of it may run, so that what it forgot to
 * save is as lost as in Electron.
 */
function end(exitCode: number): void {
  const leave = (): void => {
    app.releaseSingleInstanceLock();
    startAgain();
    // They have been called.
    process.removeAllListeners('exit');
    process.exit(exitCode);
  };
  const finish = (pipe?: BlockingPipe): void => {
    for (const session of allSessions()) session.finish(pipe);
  };
  endUtilityProcesses();
  const engine = currentEngine();
  try {
    if (!engine || engine.closeAtOnce(finish)) return leave();
    finish();
  } catch (error) {
    console.error(error);
  }
  void engine?.close().finally(leave);
}

async function start(): Promise<void> {
  const becomeReady = app.startRun(end);
  app.appPath = run.appFolder;
  const server = startControlServer(path.join(path.dirname(run.runnerFile), 'view'));
  Module.createRequire(run.mainFile)(run.mainFile);
  await server;
  becomeReady();
}

start().catch((error: unknown) => {
  console.error(error);
  process.exit(1);
});
