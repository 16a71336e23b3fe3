import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { ServiceEvent, SocketRelayEvent } from '@common/timers/records';
import type { useAccountStore } from '@shared/accounts/account-store';
import type { useTimerStore } from '@shared/timers/timer-store';
import { onScopeDispose, watch } from 'vue';
import { useWebSocket } from './web-socket';

interface SocketHost {
  ipc: Pick<TabWindowBridge['channels'], 'send' | 'on'>;
  accountStore: Pick<ReturnType<typeof useAccountStore>, 'currentAccount'>;
  timerStore: Pick<ReturnType<typeof useTimerStore>, 'setWebSocketAuthenticated'>;
}

const SWITCH_DELAY_MS = 500;
/** What a day in the Time Assistant shows. */
const DAY_ITEMS = ['time', 'calendarevent', 'calendarEvent', 'calendar', 'usertimer'];

/** Hosts the app's live updates in this page, for its current account, and hands them on. */
export function hostServiceSocket({ ipc, accountStore, timerStore }: SocketHost): {
  disconnect(): void;
} {
  let client: ReturnType<typeof useWebSocket> | undefined;
  let switchTimer: ReturnType<typeof setTimeout> | undefined;

  const relayed = (eventType: string, eventData: ServiceEvent): SocketRelayEvent => ({
    eventType,
    eventData,
    socketId: client?.socketId.value ?? null,
    accountUuid: accountStore.currentAccount?.uuid,
  });

  function start(): void {
    if (!accountStore.currentAccount) return;
    if (client) {
      client.connect();
      return;
    }
    client = useWebSocket();
    watch(
      client.isAuthenticated,
      (isAuthenticated) => {
        timerStore.setWebSocketAuthenticated(isAuthenticated);
        ipc.send('websocket-auth-state-changed', isAuthenticated);
      },
      { immediate: true },
    );
    client.connect();
    client.onEvent('usertimer', (event) =>
      ipc.send('websocket-timer-event', relayed('usertimer', event)),
    );
    client.onEvent('task', (event) => {
      const { accountUuid: _account, ...taskEvent } = relayed('task', event);
      ipc.send('websocket-task-event', taskEvent);
    });
    for (const item of DAY_ITEMS) {
      client.onEvent(item, (event) =>
        ipc.send('websocket-time-assistant-event', relayed(item, event)),
      );
    }
  }

  function disconnect(): void {
    clearTimeout(switchTimer);
    client?.disconnect();
  }

  watch(
    () => accountStore.currentAccount?.uuid,
    (uuid, formerUuid) => {
      if (!formerUuid) start();
      else {
        disconnect();
        // The new account's session is being made ready.
        if (uuid) switchTimer = setTimeout(start, SWITCH_DELAY_MS);
      }
    },
  );
  start();

  const stopListening = ipc.on('websocket-control', (_sender, command) => {
    if (command === 'connect') (client ? client.connect : start)();
    else if (command === 'disconnect') client?.disconnect();
    else if (command === 'clearMessages') client?.clearMessages();
    else if (command === 'reportMessages') useWebSocket().reportMessages();
  });
  onScopeDispose(stopListening, true);

  return { disconnect };
}
