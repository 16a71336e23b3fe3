import type { AccountChange } from '../accounts/records';
import type { SocketCommand, SocketRelayEvent } from '../timers/records';
import { nothing, typed } from './operation';
import { port } from './port';

/** The account store of every page announces what it changed. */
export const accountStorePort = port({
  sends: {
    'account-changed': typed<AccountChange>(),
    'all-accounts-deleted': nothing,
  },
  receives: {},
});

/** To the page of the primary window. */
export const accountSwitchPort = port({
  sends: {},
  receives: { 'switch-account': typed<{ accountUuid: string; accountName?: string }>() },
});

/** The page that hosts the live-update socket. */
export const socketHostPort = port({
  sends: {
    'websocket-auth-state-changed': typed<boolean>(),
    'websocket-timer-event': typed<SocketRelayEvent>(),
    'websocket-task-event': typed<SocketRelayEvent>(),
    'websocket-time-assistant-event': typed<SocketRelayEvent>(),
  },
  receives: { 'websocket-control': typed<SocketCommand>() },
});

/** The Timer window follows the socket, whichever page hosts it. */
export const socketFollowerPort = port({
  sends: { 'request-websocket-auth-state': nothing },
  receives: {
    'websocket-auth-state-changed': typed<boolean>(),
    'websocket-timer-event': typed<SocketRelayEvent>(),
    'websocket-task-event': typed<SocketRelayEvent>(),
    'websocket-time-assistant-event': typed<SocketRelayEvent>(),
  },
});
