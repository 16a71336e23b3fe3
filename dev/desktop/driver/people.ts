import { TOKEN_VARIABLE } from '../server/address';
import { keepAddress, keptAddress } from '../server/kept-address';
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

/**
 * Starts the app for a person, who uses it in a browser. The home keeps its data. What the app
 * writes to its output appears on this process's.
 */
export async function runForPeople(options: LaunchOptions & { home: string }): Promise<PeopleRun> {
  const { home, environment } = options;
  const display = lastDisplay(home);
  const kept = keptAddress(home);
  const ownOptions = {
    display,
    scaleFactor: display?.scaleFactor ?? 1,
    controlPort: kept?.port ?? 0,
    ...options,
    environment: { ...(kept && { [TOKEN_VARIABLE]: kept.token }), ...environment },
  };
  const app = new AppProcess(home, ownOptions, (line) => console.error(line));
  const address = await app.address.catch((error: unknown) => {
    // What the app wrote has appeared already.
    const [reason] = String((error as Error).message).split('\n');
    throw new Error(reason, { cause: error });
  });
  keepAddress(home, address);
  return {
    address: `http://127.0.0.1:${address.port}/${address.token}/`,
    finished: app.finished,
    async stop() {
      app.terminate();
      const limit = setTimeout(() => app.kill(), QUIT_LIMIT_MS);
      await app.finished;
      clearTimeout(limit);
    },
  };
}
