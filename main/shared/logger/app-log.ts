import { app } from 'electron';
import path from 'node:path';
import { resolveDefaultLogLevels } from './levels';
import { createLogger } from './logger';

/** The logger of the main process; exists from the first import to the end of the process. */
export const logger = createLogger({
  directory: path.join(app.getPath('userData'), 'Logs'),
  levels: resolveDefaultLogLevels({ isPackaged: app.isPackaged, environment: process.env }),
});

export const { log, flushSync, setLogLevels } = logger;

// "exit" catches what is written after the last of the app's own notices.
app.on('before-quit', flushSync);
app.on('will-quit', flushSync);
process.on('exit', flushSync);
