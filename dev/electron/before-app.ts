import { app, shell } from 'electron';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { followCommand } from './follow-command';
import { RUN_FILE, type RunFile } from './messages';

/*
 * Electron loads this module before the app (`-r`), so that a run from the checkout has data of its
 * own on every system and ends with the command that started it. The app knows nothing of it.
 */
const run = JSON.parse(readFileSync(path.join(__dirname, RUN_FILE), 'utf8')) as RunFile;
app.setPath('appData', run.appData);
app.setPath('userData', run.userData);
followCommand({ app, shell, platform: process.platform }, run);
