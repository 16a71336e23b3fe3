import { logger } from '@main/shared/logger';
import { app } from 'electron';
import { TabStateManager } from './tab-state-manager';

/** The app's one owner of the saved tabs; it touches no file before somebody asks for tabs. */
export function createTabStateManager(): TabStateManager {
  const manager = new TabStateManager({
    folder: app.getPath('userData'),
    log: (level, message, data) => logger.log(level, 'TabStateManager', message, data),
    isQuitting: () => app.mustQuit === true,
  });
  // A signal or a fault ends the process without the app's own last flush.
  process.on('exit', () => manager.finish());
  return manager;
}
