import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { useAccountStore } from '@shared/accounts/account-store';
import { trackSessions } from '@shared/analytics/track-sessions';
import { markWhileHidden } from '@shared/page/hidden-mark';
import { startWindowPage } from '@shared/page/start-window-page';
import { hostServiceSocket } from '@shared/socket/host-service-socket';
import '@shared/styles/base.css';
import { useTimerStore } from '@shared/timers/timer-store';
import TabWindow from './components/TabWindow.vue';
import { loadAppFlags } from './host/app-flags';
import { takeSignedInAccount } from './host/signed-in-account';

const { channels } = tabWindowBridge(window);

function followApp(): void {
  const accountStore = useAccountStore();
  trackSessions({
    eventName: 'desktop_session_started',
    surface: 'tabbed_window',
    getAppVersion: () => channels.request('get-app-version'),
  });

  channels.on('accounts-updated', () => {
    accountStore.refreshAccounts().catch((error: unknown) => {
      console.error('[TabWindow] Failed to refresh accounts:', error);
    });
  });
  channels.on('account-session-ready', (_sender, signedIn) => void takeSignedInAccount(signedIn));
  channels.on('switch-account', (_sender, { accountUuid }) => {
    const account = accountStore.accounts.find(({ uuid }) => uuid === accountUuid);
    if (account) accountStore.setCurrentAccount(account);
    else console.error('[TabWindow] Account not found:', accountUuid);
  });

  const socket = hostServiceSocket({ ipc: channels, accountStore, timerStore: useTimerStore() });
  window.addEventListener('beforeunload', () => {
    socket.disconnect();
    // The main process goes on sending while the page is being replaced.
    for (const channel of FOLLOWED) channels.removeAllListeners(channel);
  });
}

const FOLLOWED = [
  'settings-updated',
  'branding-color-updated',
  'account-changed',
  'account-session-ready',
  'accounts-updated',
  'switch-account',
  'websocket-control',
] as const;

markWhileHidden();
void startWindowPage({
  root: TabWindow,
  logName: 'TabWindow',
  title: 'Lumivane Desktop',
  close: () => channels.send('close-web-view-window'),
  load: loadAppFlags,
  beforeShow: followApp,
});
