import { workloadPlannerUrlFor } from '@common/accounts/account-pages';
import { handle, listen, sendToOtherPages, sendToOwnPages } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';
import type { NotificationHost } from '@main/timer/notifications/notification-host';
import { openAccountPage } from '@main/timer/notifications/open-account-page';
import { createNotifier } from '@main/timer/notifications/show-notification';

/** Timers in step between the windows, the tray and the notifications. */
export function register(
  context: NotificationHost &
    Pick<IpcContext, 'timeSummaryRequest' | 'timerAppWindow' | 'timerStartBroker' | 'trayHandler'>,
): void {
  const notify = createNotifier(context);

  listen('show-notification', (_event, request) => notify(request));
  listen('open-workload-planner', (_event, { accountUuid }) =>
    openAccountPage(
      context,
      accountUuid,
      workloadPlannerUrlFor,
      'time-assistant:open-workload-planner',
    ),
  );
  listen('timer-active-state-changed', ({ sender }, isActive) => {
    // Whoever counts must not be slowed down while nobody looks.
    const isTimer = sender === context.timerAppWindow?.webContents;
    if (isTimer && sender.getBackgroundThrottling() === isActive) {
      sender.setBackgroundThrottling(!isActive);
    }
  });
  listen('tray-update-current-timer', (_event, timer) =>
    context.trayHandler?.updateCurrentTimer(timer),
  );

  listen('broadcast-timer-deleted', ({ sender }, timerId) =>
    sendToOtherPages(sender, 'timer-deleted', timerId),
  );
  listen('broadcast-timer-updated', ({ sender }, timer) =>
    sendToOtherPages(sender, 'timer-updated', timer),
  );
  listen('broadcast-timer-creation', ({ sender }, creation) =>
    sendToOtherPages(sender, 'timer-creation', creation),
  );
  listen('broadcast-unconfirmed-log', (_event, timer) => sendToOwnPages('unconfirmed-log', timer));
  listen('broadcast-time-logged', () => sendToOwnPages('time-logged'));

  handle('take-pending-timer-start', () => context.timerStartBroker.take());
  listen('timer-start-report', (_event, result) => context.timerStartBroker.report(result));
  handle('take-pending-time-summary', () => context.timeSummaryRequest.take());
}
