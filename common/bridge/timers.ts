import type {
  NotificationRequest,
  SocketRelayEvent,
  SystemAwayEvent,
  TimerCreation,
  TimerRecord,
  TimerStartRequest,
  TimerStartResult,
  TrayTimer,
  WebSocketState,
} from '../timers/records';
import {
  endingEvent,
  endingSignal,
  event,
  eventWithSender,
  message,
  request,
  signal,
  typed,
  waiting,
} from './operation';

/** Timers in step between the windows, the tray and the live-update socket. */
export const timers = {
  showNotification: message(
    'show-notification',
    typed<(notification: NotificationRequest) => void>(),
  ),
  openWorkloadPlanner: message(
    'open-workload-planner',
    typed<(target: { accountUuid: string }) => void>(),
    ([accountUuid]: [accountUuid: string]) => [{ accountUuid }],
  ),
  notifyTimerActiveState: message('timer-active-state-changed', typed<(active: boolean) => void>()),
  updateCurrentTimer: message(
    'tray-update-current-timer',
    typed<(timer: TrayTimer | null) => void>(),
  ),

  /** Of the Timer window itself. */
  onTimerWindowSeen: event('timer-window-seen', typed<boolean>()),

  /** To the Timer window, from the tray, the dock menu and notifications. */
  onStartSelectedTimer: eventWithSender('start-selected-timer'),
  onStopSelectedTimer: eventWithSender('stop-selected-timer'),
  onShowAddTimer: waiting(eventWithSender('show-add-timer')),
  onShowLogTime: eventWithSender('show-log-time'),
  onUpdateStayOnTop: event('update-stay-on-top', typed<boolean>()),
  onShowTimeSummary: signal('show-time-summary'),
  /** True once per request. */
  takePendingTimeSummary: request('take-pending-time-summary', typed<() => boolean>()),

  /** Timers asked for in the tabbed window. */
  onTimerStartPending: endingSignal('timer-start-pending'),
  takePendingTimerStart: request(
    'take-pending-timer-start',
    typed<() => TimerStartRequest | null>(),
  ),
  reportTimerStart: message('timer-start-report', typed<(result: TimerStartResult) => void>()),

  /** A change reaches the other windows, what becomes of a time log every window. */
  broadcastTimerDeleted: message('broadcast-timer-deleted', typed<(timerId: string) => void>()),
  onTimerDeleted: event('timer-deleted', typed<string>()),
  broadcastTimerUpdated: message('broadcast-timer-updated', typed<(timer: TimerRecord) => void>()),
  onTimerUpdated: event('timer-updated', typed<TimerRecord>()),
  broadcastTimerCreation: message(
    'broadcast-timer-creation',
    typed<(creation: TimerCreation) => void>(),
  ),
  onTimerCreation: event('timer-creation', typed<TimerCreation>()),
  broadcastUnconfirmedLog: message(
    'broadcast-unconfirmed-log',
    typed<(timer: Pick<TimerRecord, '_id' | 'unconfirmedLog'>) => void>(),
  ),
  onUnconfirmedLog: event('unconfirmed-log', typed<Pick<TimerRecord, '_id' | 'unconfirmedLog'>>()),
  broadcastTimeLogged: message('broadcast-time-logged'),
  onTimeLogged: endingSignal('time-logged'),

  onShowIdlePrompt: endingSignal('show-idle-prompt'),
  onSystemAway: endingEvent('system-away', typed<SystemAwayEvent>()),
  onWakeOrUnlock: endingSignal('timer-sync-refresh', typed<'resume' | 'unlock'>()),
  /** Only the pages that join are asked to save when the app quits. */
  joinGracefulShutdown: message('graceful-shutdown-join'),
  /** And only these hold a quit up that nobody has agreed to yet. */
  joinSaveTexts: message('save-texts-join'),
  onGracefulShutdown: signal('graceful-shutdown'),
  /** The person wants to quit, and is asked about what can't be saved now. */
  onSaveTexts: signal('save-texts'),
  notifyTextsSaved: message('save-texts-complete'),
  notifyGracefulShutdownComplete: message('graceful-shutdown-complete'),

  getWebSocketState: request('get-websocket-state', typed<() => WebSocketState>()),
  updateWebSocketState: message(
    'update-websocket-state',
    typed<(state: Partial<WebSocketState>) => void>(),
  ),
  onWebSocketStateChanged: event('websocket-state-changed', typed<WebSocketState>()),
  websocketConnect: message('websocket-connect'),
  websocketDisconnect: message('websocket-disconnect'),
  websocketClearMessages: message('websocket-clear-messages'),
  onWebSocketTimeAssistantEvent: event('websocket-time-assistant-event', typed<SocketRelayEvent>()),
  /** Whether the service tells of changes. */
  onWebSocketAuthStateChanged: event('websocket-auth-state-changed', typed<boolean>()),
};
