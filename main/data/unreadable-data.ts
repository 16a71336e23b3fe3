import { messageOf } from '@common/errors/message-of';
import type { Logger } from '@main/shared/logger';
import { showAppPrompt } from '@main/shared/prompt';
import type { BrowserWindow } from 'electron';

import type { DataManager } from './data-manager';

interface UnreadableDataContext {
  dataManager: Pick<DataManager, 'whenLoaded'>;
  logger: Pick<Logger, 'log'>;
  /** Asked only when there is something to tell. */
  findParent: () => BrowserWindow | null;
}

/**
 * Says so once when the data can't be loaded. The first windows open with what was found before the
 * whole file was read, and look healthy until something is to be saved.
 */
export async function tellOfUnreadableData(context: UnreadableDataContext): Promise<void> {
  const { dataManager, logger, findParent } = context;
  try {
    await dataManager.whenLoaded();
  } catch (error) {
    const data = { error: messageOf(error) };
    logger.log('ERROR', 'DataManager', 'The stored data could not be loaded', data);
    await showAppPrompt({
      icon: 'warning',
      title: "Your saved data can't be read",
      body: 'The file with your accounts, timers and settings is damaged or out of reach. It was left as it is, and nothing new can be saved for now.',
      detail:
        "Restart the app to try again. If that doesn't help, restore a backup in Settings, or choose Help → Report a Problem to save a report you can send to support.",
      buttons: [{ label: 'OK', kind: 'primary' }],
      parent: findParent,
      unasked: true,
    });
  }
}
