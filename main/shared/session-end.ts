import { app } from 'electron';
import { flushSync, log } from './logger';

/*
 * Windows ends the app with the user's session: there is no quit, and no page can answer any more. The
 * main process writes what it holds, and has only moments for it.
 */

const writers = new Map<string, () => unknown>();

/**
 * Has this called when the session ends. What it writes before it returns reaches the disk for sure,
 * what it still waits for then only most of the time.
 */
export function writeAtSessionEnd(name: string, write: () => unknown): void {
  writers.set(name, write);
}

async function run(name: string, write: () => unknown): Promise<void> {
  try {
    await write();
  } catch (error) {
    const data = { name, error: String(error) };
    log('ERROR', 'App', 'Could not save before the session ended', data);
  }
}

/** Every window hears of the end; the first that does has everything written. */
export function followSessionEnd(): void {
  let isEnding = false;
  app.on('browser-window-created', (_event, window) => {
    window.on('session-end', () => {
      if (isEnding) return;
      isEnding = true;
      log('INFO', 'App', 'The session of the user ends');
      for (const [name, write] of writers) void run(name, write);
      flushSync();
    });
  });
}
