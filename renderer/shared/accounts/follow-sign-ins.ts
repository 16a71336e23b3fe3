import { legacyUuidOf } from '@common/accounts/identity';
import { useLogger } from '@shared/page/useLogger';
import { useAccountStore } from './account-store';

/** Stores the accounts that people sign in to; the app hands each to one of its main windows. */
export function followSignIns(
  logName: string,
  onFailure: (error: unknown) => void = () => {},
): void {
  window.desktop.onAccountSessionReady(({ accountUuid: uuid, account }) => {
    useAccountStore()
      .add({ account, uuid, legacyUuid: legacyUuidOf(account) })
      .catch((error: unknown) => {
        void useLogger().error(logName, 'Error adding the account', { error: String(error) });
        onFailure(error);
      });
  });
}
