import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { useAccountStore } from '@shared/accounts/account-store';
import type { useTimerStore } from '@shared/timers/timer-store';

interface SocketHost {
  ipc: Pick<TabWindowBridge['channels'], 'send' | 'on'>;
  accountStore: ReturnType<typeof useAccountStore>;
  timerStore: Pick<ReturnType<typeof useTimerStore>, 'setWebSocketAuthenticated'>;
}

/** Hosts the app's live updates in this page. No socket is opened, and every window is told so. */
export function hostServiceSocket({ ipc, timerStore }: SocketHost): { disconnect(): void } {
  timerStore.setWebSocketAuthenticated(false);
  ipc.send('websocket-auth-state-changed', false);
  return { disconnect() {} };
}
