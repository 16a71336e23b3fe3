import { log } from '@main/shared/logger';
import type { IpcContext } from '../contexts';

/** Lists the stored accounts in the tray again, one of them as the current. */
export async function updateTrayAccounts(
  { dataManager, trayHandler }: Pick<IpcContext, 'dataManager' | 'trayHandler'>,
  currentAccountUuid: string | null,
): Promise<void> {
  try {
    trayHandler?.updateAccounts(await dataManager.getAccounts(), currentAccountUuid);
  } catch (error) {
    const data = { error: String(error) };
    log('ERROR', 'Tray', 'The accounts in the tray could not be updated', data);
  }
}
