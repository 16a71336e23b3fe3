import { workloadPlannerUrlFor } from '@common/accounts/account-pages';
import { handle, listen, sendToPage } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';
import { openAccountPage } from '@main/timer/notifications/open-account-page';
import { createNotifier } from '@main/timer/notifications/show-notification';
import { BrowserWindow, type WebContents } from 'electron';

/** Timers in step between the windows, the tray and the notifications. */
export function register(context: IpcContext): void {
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

  listen('broadcast-timer-deleted', ({ sender }, timerId) => {
    for (const page of pagesExcept(sender)) sendToPage(page, 'timer-deleted', timerId);
  });
  listen('broadcast-timer-updated', ({ sender }, timer) => {
    for (const page of pagesExcept(sender)) sendToPage(page, 'timer-updated', timer);
  });
  listen('broadcast-unconfirmed-log', (_event, timer) => {
    for (const page of pagesExcept(null)) sendToPage(page, 'unconfirmed-log', timer);
  });
  listen('broadcast-time-logged', () => {
    for (const page of pagesExcept(null)) sendToPage(page, 'time-logged');
  });

  handle('take-pending-timer-start', () => context.timerStartBroker.take());
  listen('timer-start-report', (_event, result) => context.timerStartBroker.report(result));
  handle('take-pending-time-summary', () => context.timeSummaryRequest.take());
}

function pagesExcept(sender: WebContents | null): WebContents[] {
  return BrowserWindow.getAllWindows()
    .filter((window) => !window.isDestroyed())
    .map((window) => window.webContents)
    .filter((page) => page !== sender);
}
