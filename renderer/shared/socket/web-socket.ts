import { messageOf } from '@common/errors/message-of';
import { isRecord } from '@common/values/is-record';
import type { ServiceId } from '@common/service/ids';
import type { ServiceEvent } from '@common/timers/records';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { ref, watch } from 'vue';
import { createMessageLog } from './message-log';
import {
  authMessageOf,
  destinationOf,
  readPerson,
  readSiteAccount,
  type SocketAuthMessage,
} from './socket-credentials';

type Socket = SocketIOClient.Socket;
export type ServiceEventHandler = (event: ServiceEvent) => void;

const RETRY_DELAYS_MS = [5000, 15_000, 30_000, 60_000, 120_000];
/** A page that nobody sees for so long needs no live updates. */
const HIDDEN_LIMIT_MS = 60_000;
const REPORT_DELAY_MS = 500;
/** The library's word for a service that says goodbye, such as before it starts anew. */
const ENDED_BY_SERVICE = 'io server disconnect';
/** A connection that lasted so long was a good one. */
const HELD_MS = 60_000;

/** The page's one connection to the service's live updates. */
function createWebSocket() {
  const log = createMessageLog();
  const isConnected = ref(false);
  const isAuthenticated = ref(false);
  const connectionError = ref<string | null>(null);
  const currentUserId = ref<ServiceId | null>(null);
  const socketId = ref<string | null>(null);
  const handlers = new Map<string, ServiceEventHandler[]>();
  let socket: Socket | null = null;
  let attempt = 0;
  let isWanted = false;
  let retryIndex = 0;
  let connectedAt = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let hideTimer: ReturnType<typeof setTimeout> | undefined;

  function connect(): void {
    isWanted = true;
    retryIndex = 0;
    cancelRetry();
    void tryToConnect();
  }

  function disconnect(): void {
    attempt += 1;
    isWanted = false;
    cancelRetry();
    tearDown();
  }

  function cancelRetry(): void {
    clearTimeout(retryTimer);
    retryTimer = undefined;
  }

  async function tryToConnect(): Promise<void> {
    const own = ++attempt;
    const isOvertaken = (): boolean => own !== attempt;
    log.add('INFO', 'Starting WebSocket connection...');
    try {
      const person = await readPerson();
      const account = await readSiteAccount();
      if (isOvertaken()) return;
      const { server, path } = destinationOf(account);
      currentUserId.value = person.id ?? null;
      // Only a page that hosts the socket loads what speaks its protocol.
      const { default: io } = await import('socket.io-client');
      if (isOvertaken()) return;
      log.add('INFO', `Connecting to ${server}...`);
      tearDown();
      socket = io(server, { path, transports: ['websocket'], forceNew: true });
      listen(socket, authMessageOf(person, account?.id ?? ''));
    } catch (error) {
      if (isOvertaken()) return;
      connectionError.value = messageOf(error);
      log.add('ERROR', `Failed to connect: ${messageOf(error)}`);
      retryLater();
    }
  }

  function retryLater(): void {
    if (!isWanted || retryTimer !== undefined || socket || document.hidden) return;
    const delay = RETRY_DELAYS_MS[retryIndex];
    if (delay === undefined) {
      log.add('ERROR', 'Stopped retrying the connection until the network or window changes');
      return;
    }
    retryIndex += 1;
    retryTimer = setTimeout(() => {
      retryTimer = undefined;
      void tryToConnect();
    }, delay);
  }

  function listen(own: Socket, credentials: SocketAuthMessage): void {
    let wasAuthenticated = false;
    // Also after each reconnection: the service forgets who was there.
    own.on('connect', () => {
      connectedAt = Date.now();
      isConnected.value = true;
      connectionError.value = null;
      socketId.value = own.id;
      log.add('CONNECTED', `Socket connected successfully (ID: ${own.id})`);
      const { authToken: _secret, ...shown } = credentials;
      log.add('AUTH_REQUEST', shown);
      own.emit('auth', credentials);
    });
    own.on('authResult', ({ authenticated, serverVersion }: Record<string, unknown>) => {
      isAuthenticated.value = authenticated === true;
      log.add('AUTH_RESULT', { authenticated, serverVersion });
      if (isAuthenticated.value) wasAuthenticated = true;
      else {
        connectionError.value = 'Authentication failed';
        // They were good once, and are too old by now.
        if (wasAuthenticated) connect();
      }
    });
    own.on('eventNotice', takeNotice);
    own.on('disconnect', (reason: string) => {
      isConnected.value = false;
      isAuthenticated.value = false;
      log.add('DISCONNECTED', `Reason: ${reason}`);
      if (reason === ENDED_BY_SERVICE) comeBack();
    });
    own.on('connect_error', (error: unknown) => {
      connectionError.value = messageOf(error);
      log.add('ERROR', `Connection error: ${messageOf(error)}`);
    });
    own.on('error', (error: unknown) => log.add('ERROR', `Socket error: ${messageOf(error)}`));
  }

  /** The library connects again after every end but this one. */
  function comeBack(): void {
    tearDown();
    // One that sends everybody away at once is asked less and less often.
    if (Date.now() - connectedAt > HELD_MS) retryIndex = 0;
    retryLater();
  }

  function takeNotice(notice: unknown): void {
    log.add('EVENT_NOTICE', notice);
    if (!isRecord(notice) || !isRecord(notice.eventInfo)) return;
    const { itemType, ...info } = notice.eventInfo as unknown as ServiceEvent & {
      itemType?: string;
    };
    log.add('EVENT_INFO', notice.eventInfo);
    if (!itemType) return;
    const { actionType, itemId, userId, extraInfo } = info;
    const socketOfChange = notice.socketId as ServiceEvent['socketId'];
    const event = { actionType, itemId, userId, extraInfo, socketId: socketOfChange };
    for (const handler of handlers.get(itemType) ?? []) {
      try {
        handler(event);
      } catch (error) {
        console.error(`Error in ${itemType} event handler:`, error);
      }
    }
  }

  function tearDown(): void {
    if (!socket) return;
    socket.removeAllListeners();
    socket.disconnect();
    socket = null;
    isConnected.value = false;
    isAuthenticated.value = false;
    connectionError.value = null;
    log.add('INFO', 'Disconnected and cleaned up');
  }

  function onHidden(): void {
    hideTimer ??= setTimeout(() => {
      hideTimer = undefined;
      if (!socket?.connected) return;
      log.add('INFO', 'Window hidden — disconnecting socket to save power');
      socket.disconnect();
    }, HIDDEN_LIMIT_MS);
  }

  function onVisible(): void {
    clearTimeout(hideTimer);
    hideTimer = undefined;
    if (socket && !socket.connected) {
      log.add('INFO', 'Window visible — reconnecting socket');
      socket.connect();
    } else connectIfMissing('Window visible');
  }

  function connectIfMissing(cause: string): void {
    if (!isWanted || socket) return;
    log.add('INFO', `${cause} — connecting`);
    connect();
  }

  document.addEventListener('visibilitychange', () => (document.hidden ? onHidden() : onVisible()));
  window.addEventListener('online', () => document.hidden || connectIfMissing('Network back'));

  /** Nobody reads the log but a window for developers, which asks for it. */
  let isLogRead = false;
  let logTimer: ReturnType<typeof setTimeout> | undefined;
  watch(log.messages, () => {
    if (!isLogRead) return;
    logTimer ??= setTimeout(() => {
      logTimer = undefined;
      report();
    }, REPORT_DELAY_MS);
  });

  let reportTimer: ReturnType<typeof setTimeout> | undefined;
  watch([isConnected, isAuthenticated, connectionError, currentUserId], () => {
    clearTimeout(reportTimer);
    reportTimer = setTimeout(report, REPORT_DELAY_MS);
  });

  function report(): void {
    try {
      pageBridge().updateWebSocketState?.(
        toPlain({
          isConnected: isConnected.value,
          isAuthenticated: isAuthenticated.value,
          connectionError: connectionError.value,
          currentUserId: currentUserId.value,
          ...(isLogRead && { messages: log.messages.value }),
        }),
      );
    } catch (error) {
      console.error('Failed to broadcast WebSocket state:', error);
    }
  }

  return {
    isConnected,
    isAuthenticated,
    connectionError,
    currentUserId,
    socketId,
    messages: log.messages,
    formattedMessages: log.formattedMessages,
    connect,
    disconnect,
    clearMessages: log.clear,
    /** Tells the main process of the log from now on. */
    reportMessages(): void {
      isLogRead = true;
      report();
    },
    onEvent(itemType: string, handler: ServiceEventHandler): () => void {
      handlers.set(itemType, [...(handlers.get(itemType) ?? []), handler]);
      return () => {
        const others = handlers.get(itemType)?.filter((other) => other !== handler);
        handlers.set(itemType, others ?? []);
      };
    },
  };
}

let pageSocket: ReturnType<typeof createWebSocket> | undefined;

export function useWebSocket() {
  pageSocket ??= createWebSocket();
  return pageSocket;
}
