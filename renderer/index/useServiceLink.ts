import { useAccountStore } from '@shared/accounts/account-store';
import { onceShown } from '@shared/page/once-shown';
import { hostServiceSocket } from '@shared/socket/host-service-socket';
import { lostAnswers } from '@shared/timers/service/lost-answers';
import { useTimerStore } from '@shared/timers/timer-store';
import { getCurrentScope, onScopeDispose, watch } from 'vue';
import { hasTabbedWindow } from './has-tabbed-window';

/**
 * Keeps the timers in step with the service's, by its live events and after every gap in them. Those
 * that couldn't be loaded yet are loaded by `retry`.
 */
export function useServiceLink(retry: () => Promise<void>): void {
  const { channels } = window.desktop;
  const accountStore = useAccountStore();
  const timerStore = useTimerStore();

  function catchUp(reason: string): void {
    if (timerStore.syncedLoadFailed) void retry();
    else timerStore.requestSyncedTimersRefresh(accountStore, reason);
  }
  const onOnline = () => catchUp('network online');

  let socket: ReturnType<typeof hostServiceSocket> | undefined;
  const scope = getCurrentScope();
  // Its page has the socket, when there is one.
  if (!hasTabbedWindow()) {
    onceShown(() => {
      socket = scope?.run(() => hostServiceSocket({ ipc: channels, accountStore, timerStore }));
    });
  }

  const endings = [
    channels.on('websocket-timer-event', (_sender, { eventData, socketId, accountUuid }) => {
      void timerStore.handleTimerEvent(eventData, socketId, accountStore, accountUuid);
    }),
    channels.on('websocket-task-event', (_sender, { eventData, socketId }) => {
      void timerStore.handleTaskEvent(eventData, socketId);
    }),
    channels.on('websocket-auth-state-changed', (_sender, isAuthenticated) => {
      timerStore.setWebSocketAuthenticated(isAuthenticated);
    }),
    channels.on('timer-sync-refresh', (_sender, reason) => catchUp(reason || 'main')),
    lostAnswers.follow(() => catchUp('answer lost')),
    () => window.removeEventListener('online', onOnline),
    () => socket?.disconnect(),
  ];
  window.addEventListener('online', onOnline);
  watch(
    () => timerStore.websocketAuthenticated,
    (isAuthenticated) => isAuthenticated && catchUp('websocket connected'),
  );
  channels.send('request-websocket-auth-state');
  onScopeDispose(() => endings.forEach((end) => end()));
}
