import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import TimerWindow from './TimerWindow.vue';

const { desktop } = window;
const logName = 'TimerApp';

function followApp(): void {
  const store = useAccountStore();
  const noteFailure = (message: string) => (error: unknown) => {
    void useLogger().error(logName, message, { error: String(error) });
  };

  desktop.onAccountSessionReady(({ accountUuid, account }) => {
    const legacyUuid = `${account.installation.id}_${account.user.id}`;
    store
      .add({ account, uuid: accountUuid, legacyUuid })
      .catch(noteFailure('Error adding the account'));
  });
  desktop.onAccountsUpdated(() => {
    store.refreshAccounts().catch(noteFailure('Error refreshing accounts'));
  });
  // Nothing waits to be saved here.
  desktop.onGracefulShutdown(() => desktop.notifyGracefulShutdownComplete());
}

void startWindowPage({
  root: TimerWindow,
  logName,
  title: 'Lumivane Desktop',
  close: desktop.closeWindow,
  beforeShow: followApp,
});
