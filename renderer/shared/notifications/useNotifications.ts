import type { NotificationRequest } from '@common/timers/records';
import { pageBridge } from '@shared/page/page-bridge';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { beep } from './beep';

/** Kinds that a setting can switch off. */
export const NotificationType = {
  DELETE: 'delete',
  IDLE: 'idle',
  LONG: 'long',
  START: 'start',
} as const;

type Kind = (typeof NotificationType)[keyof typeof NotificationType];

type NotificationOptions = Pick<
  NotificationRequest,
  'silent' | 'icon' | 'action' | 'actionPayload' | 'buttons'
> & { type?: Kind };

const SWITCHES = {
  delete: 'notifyDelete',
  idle: 'notifyIdle',
  long: 'notifyLong',
  start: 'notifyStart',
} as const satisfies Record<Kind, string>;

const TIMER_ACTIONS: NotificationOptions = {
  action: 'show-timer-window',
  buttons: [
    { label: 'Start timer', action: 'start-timer' },
    { label: 'Log time', action: 'log-time' },
  ],
};

/** Tells the user of the timers, as far as the settings allow. */
function showNotification(title: string, body: string, options: NotificationOptions = {}): void {
  const settings = useSettingsStore();
  const { debug, info } = useLogger();
  const { type, silent, icon, action, actionPayload, buttons } = options;
  if (!settings.allowNotifications) {
    const data = { title, body, type };
    void debug('Notifications', 'Notification blocked: notifications disabled', data);
    return;
  }
  if (type && !settings[SWITCHES[type]]) {
    const data = { title, body };
    void debug('Notifications', `Notification blocked: type '${type}' disabled`, data);
    return;
  }
  void info('Notifications', `Showing notification: ${title}`, { body, type, silent });
  const { volume } = settings;
  if (volume > 0 && !silent) beep(volume);
  const isSilent = silent === true || volume === 0;
  const send = pageBridge().showNotification;
  if (send) {
    send({ title, body, icon, silent: isSilent, action, actionPayload, buttons });
  } else if (Notification.permission === 'granted') {
    new Notification(title, { body, icon, silent: isSilent });
  }
}

async function requestNotificationPermission(): Promise<boolean> {
  const permission =
    Notification.permission === 'default'
      ? await Notification.requestPermission()
      : Notification.permission;
  return permission === 'granted';
}

const notifications = {
  timerDeleted: (name: string) =>
    showNotification('Timer deleted', `Timer "${name}" has been deleted.`, { type: 'delete' }),

  idleTimeToReview(duration: string, names: readonly string[] = []) {
    const which = names.length === 1 ? `"${names[0]}"` : `${names.length} timers`;
    showNotification(
      `You were away for ${duration}`,
      `Choose what to do with that time on ${which}. Until you do, it stays on the timer.`,
      { type: 'idle', action: 'show-idle-prompt', actionPayload: {} },
    );
  },

  timerLongRunning: (name: string, hours: number) =>
    showNotification(
      'Long-running timer',
      `Timer "${name}" has been running for ${hours} hours. Consider logging your time.`,
      { type: 'long', action: 'show-timer-window' },
    ),

  reminderToStart: (minutes = 30) =>
    showNotification(
      'Start a timer',
      `No timer has been running for ${minutes}+ minutes. Don't forget to track your time!`,
      { type: 'start', ...TIMER_ACTIONS },
    ),

  nothingTrackedToday: () =>
    showNotification(
      'Nothing tracked yet today',
      'You have no running timer and no time logged today. Start a timer or log time to catch up.',
      TIMER_ACTIONS,
    ),

  timersPruned(count: number, reason: string) {
    if (count === 0) return;
    const cause = reason === 'deleted' ? 'deleted tasks' : 'completed tasks';
    const what = `${count} timer${count > 1 ? 's' : ''}`;
    showNotification('Timers removed', `${what} removed due to ${cause}.`, { type: 'delete' });
  },
};

export function useNotifications() {
  return { showNotification, requestNotificationPermission, notifications, NotificationType };
}
