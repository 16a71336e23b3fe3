import { lastDisplay } from '../server/last-display';
import { AppProcess } from './app-process';
import type { LaunchOptions } from './options';

/** The app's own clean-up may take some seconds. */
const QUIT_LIMIT_MS = 10_000;

export interface PeopleRun {
  /** The page that shows the app. Whoever knows it controls the app. */
  address: string;
  /** The app quit, and did not start itself again. */
  finished: Promise<void>;
  /** Lets the app save and quit; one that hangs is ended. */
  stop: () => Promise<void>;
}

/** Starts the app for a person, who uses it in a browser. The home keeps its data. */
export async function runForPeople(options: LaunchOptions & { home: string }): Promise<PeopleRun> {
  const display = lastDisplay(options.home);
  const scaleFactor = display?.scaleFactor ?? 1;
  const app = new AppProcess(options.home, { display, scaleFactor, ...options });
  const { port, token } = await app.address;
  return {
    address: `http://127.0.0.1:${port}/${token}/`,
    finished: app.finished,
    async stop() {
      app.terminate();
      const limit = setTimeout(() => app.kill(), QUIT_LIMIT_MS);
      await app.finished;
      clearTimeout(limit);
    },
  };
}
