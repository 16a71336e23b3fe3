import { taskUrlFor } from '@common/accounts/account-pages';
import type { NotificationAction } from '@common/timers/records';
import { isRecord } from '@common/values/is-record';
import { sendToPage } from '@main/shared/registration';
import type { NotificationHost } from './notification-host';
import { openAccountPage } from './open-account-page';

type Act = (payload: unknown) => void;

const NEEDS_TIMER: ReadonlySet<NotificationAction> = new Set<NotificationAction>([
  'show-timer-window',
  'start-timer',
  'log-time',
  'show-idle-prompt',
]);

/** What a click on a notification, or on one of its buttons, does. */
export function createNotificationActions(context: NotificationHost) {
  const hasTimer = (): boolean => context.timerAppWindowManager?.isValid() === true;

  function showTimer(
    channel?: 'start-selected-timer' | 'show-log-time' | 'show-idle-prompt',
  ): void {
    if (!hasTimer()) return;
    context.timerAppWindowManager?.show();
    if (channel) sendToPage(context.timerAppWindow?.webContents, channel);
  }

  const actions: Record<NotificationAction, Act> = {
    'show-timer-window': () => showTimer(),
    'start-timer': () => showTimer('start-selected-timer'),
    'log-time': () => showTimer('show-log-time'),
    'show-idle-prompt': () => showTimer('show-idle-prompt'),
    'open-task'(payload) {
      const { accountUuid, taskId } = isRecord(payload) ? payload : {};
      const address = (account: Parameters<typeof taskUrlFor>[0]) => taskUrlFor(account, taskId);
      void openAccountPage(context, accountUuid, address, 'notification:open-task');
    },
  };

  return {
    /** Undefined for a name that means nothing here. */
    actionFor: (name: unknown): Act | undefined =>
      typeof name === 'string' && Object.hasOwn(actions, name)
        ? actions[name as NotificationAction]
        : undefined,
    isPossible: (name: NotificationAction): boolean => !NEEDS_TIMER.has(name) || hasTimer(),
  };
}
