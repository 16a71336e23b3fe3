import { join } from 'node:path';

import { log } from '@main/shared/logger';
import { app } from 'electron';

import { DataManager } from './data-manager';

/** The data lies outside the app's own folder, where earlier versions put it. */
function dataFolder(): string {
  return join(app.getPath('appData'), 'LumivaneTimer');
}

/** The app's one data manager; it touches nothing before its `open`. */
export function createDataManager(): DataManager {
  return new DataManager(
    dataFolder(),
    (level, message, data) => log(level, 'DataManager', message, data),
    app.getPath('userData'),
  );
}
