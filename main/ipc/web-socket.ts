import type { SocketCommand, WebSocketState } from '@common/timers/records';
import { handle, listen, sendToPage } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';

type Context = Pick<
  IpcContext,
  | 'debugWindow'
  | 'primaryWindow'
  | 'setWebsocketAuthState'
  | 'tabWindowManager'
  | 'timerAppWindow'
  | 'websocketAuthState'
>;

/** Hands on what the page with the live-update socket hears, and tells it what to do. */
export function register(context: Context): void {
  let state: WebSocketState = {
    isConnected: false,
    isAuthenticated: false,
    connectionError: null,
    currentUserId: null,
    messages: [],
    filterByUserId: false,
  };
  const timerPage = () => context.timerAppWindow?.webContents;
  const control = (command: SocketCommand): void =>
    sendToPage(context.primaryWindow()?.webContents, 'websocket-control', command);
  const openTabs = () => {
    const tabs = context.tabWindowManager;
    return tabs?.isValid() ? tabs : null;
  };

  handle('get-websocket-state', () => {
    control('reportMessages');
    return state;
  });
  listen('update-websocket-state', (_event, change) => {
    state = { ...state, ...change };
    sendToPage(context.debugWindow?.webContents, 'websocket-state-changed', state);
  });
  listen('websocket-connect', () => control('connect'));
  listen('websocket-disconnect', () => control('disconnect'));
  listen('websocket-clear-messages', () => control('clearMessages'));

  listen('websocket-timer-event', (_event, relayed) =>
    sendToPage(timerPage(), 'websocket-timer-event', relayed),
  );
  listen('websocket-task-event', (_event, relayed) =>
    sendToPage(timerPage(), 'websocket-task-event', relayed),
  );
  listen('websocket-time-assistant-event', (_event, relayed) => {
    // Its totals hold what somebody logs, corrects or deletes on the site.
    sendToPage(timerPage(), 'websocket-time-assistant-event', relayed);
    openTabs()?.sendToTimeAssistantTabs('websocket-time-assistant-event', relayed);
  });
  listen('websocket-auth-state-changed', (_event, isAuthenticated) => {
    context.setWebsocketAuthState(isAuthenticated);
    sendToPage(timerPage(), 'websocket-auth-state-changed', isAuthenticated);
    openTabs()?.sendToTimeAssistantTabs('websocket-auth-state-changed', isAuthenticated);
  });
  listen('request-websocket-auth-state', ({ sender }) =>
    sendToPage(sender, 'websocket-auth-state-changed', context.websocketAuthState === true),
  );
}
