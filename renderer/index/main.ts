import { useAccountStore } from '@shared/accounts/account-store';
import { followSignIns } from '@shared/accounts/follow-sign-ins';
import { startWindowPage } from '@shared/page/start-window-page';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import TimerWindow from './TimerWindow.vue';

const { desktop } = window;
const logName = 'TimerApp';

function followApp(): void {
  followSignIns(logName);
  desktop.onAccountsUpdated(() => {
    useAccountStore()
      .refreshAccounts()
      .catch((error: unknown) => {
        void useLogger().error(logName, 'Error refreshing accounts', { error: String(error) });
      });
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
