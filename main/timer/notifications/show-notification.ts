import type { NotificationRequest } from '@common/timers/records';
import { isRecord } from '@common/values/is-record';
import { showNotification } from '@main/shared/notifications';
import { createNotificationActions } from './notification-actions';
import type { NotificationHost } from './notification-host';

/** Shows what a page has to say, with what a click and the buttons do. */
export function createNotifier(context: NotificationHost): (request: NotificationRequest) => void {
  const { actionFor, isPossible } = createNotificationActions(context);

  return ({ action, actionPayload, buttons = [], ...options }) => {
    const offered =
      context.platformString === 'darwin' && Array.isArray(buttons)
        ? buttons.filter(
            (button) =>
              isRecord(button) &&
              typeof button.label === 'string' &&
              actionFor(button.action) !== undefined &&
              isPossible(button.action),
          )
        : [];
    const onClick = actionFor(action);
    showNotification(
      {
        ...options,
        ...(offered.length > 0 && {
          actions: offered.map(({ label }) => ({ type: 'button' as const, text: label })),
        }),
      },
      onClick && (() => onClick(actionPayload)),
      (index) => actionFor(offered[index]?.action)?.(actionPayload),
    );
  };
}
