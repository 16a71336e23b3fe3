import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { useSettingsStore } from '@shared/settings/settings-store';
import { commitNewTimer, NOT_ADDED } from '@shared/timers/new-timer/prepare-new-timer';
import { useTimerStore } from '@shared/timers/timer-store';
import { onScopeDispose } from 'vue';
import { hasTabbedWindow } from './has-tabbed-window';
import { onPageEvent, sendPageEvent } from './page-events';
import type { ScreenActions } from './useScreenActions';

/** Does what the tray, menus, notifications and other windows ask of this window. */
export function useAppMessages(actions: ScreenActions): void {
  const { desktop } = window;
  const timers = useTimerStore();
  const accounts = useAccountStore();
  const settings = useSettingsStore();

  const orLog = (what: string) => (error: unknown) =>
    void useLogger().error('TimerApp', `Could not ${what}`, { error: messageOf(error) });

  desktop.onStartSelectedTimer(() => {
    const timer = timers.selectedTimer;
    if (timer && !timer.active) void timers.startTimer(timer._id);
  });
  desktop.onStopSelectedTimer(() => {
    const timer = timers.selectedTimer;
    if (timer?.active) void timers.stopTimer(timer._id);
  });
  desktop.onShowAddTimer(actions.addTimer);
  desktop.onShowLogTime(() => void actions.logTime());
  desktop.onShowTimeSummary(() => void actions.openPendingSummary());
  desktop.onTimerCreation(timers.followCreation);
  desktop.onAddTimerWindowResult(async (result) => {
    if (!(await commitNewTimer(timers, result))) void useAlert().showError(NOT_ADDED);
  });
  onPageEvent('show-add-timer-modal', actions.addTimer);

  // The window has followed already. The small one stays on top whatever the setting says.
  desktop.onUpdateStayOnTop((stayOnTop) => {
    if (settings.compactMode) desktop.setAlwaysOnTop(true);
    settings.stayOnTop = stayOnTop;
    settings.saveFields({ stayOnTop }).catch(orLog('save the stay-on-top setting'));
  });

  // Without the tabbed window it is this one that takes the app on to the next account.
  desktop.onAccountsUpdated(() => {
    accounts.refreshAccounts({ silent: hasTabbedWindow() }).catch(orLog('refresh the accounts'));
  });
  // Only the app's first window is asked; its store takes the others along.
  desktop.channels.on('switch-account', (_sender, { accountUuid }) => {
    const account = accounts.accounts.find(({ uuid }) => uuid === accountUuid);
    if (account) accounts.setCurrentAccount(account);
    else orLog('switch to an account')(`No account ${accountUuid}`);
  });

  const endings = [
    desktop.onShowIdlePrompt(() => sendPageEvent('exit-compact-mode')),
    saveBeforeQuit(timers.saveAllTimers),
    // What was typed for a timer comes into the list with the service's answer.
    saveBeforeQuit(timers.allStarted),
  ];
  onScopeDispose(() => endings.forEach((end) => end()));
}
