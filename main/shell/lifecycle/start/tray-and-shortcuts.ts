import type { IpcContext } from '../../contexts';
import { TrayHandler } from '../../menus/tray';
import { saveSettings } from '../../settings/apply-change';
import { completeShortcuts } from '../../settings/complete-shortcuts';
import type { Shell } from './compose-shell';
import type { StoredState } from './stored-state';

/** It shows itself later, but the Timer's page tells of the selected timer only when that changes. */
export function createTray(shell: Shell, ipcContext: IpcContext, stored: StoredState): void {
  const { running, actions, smallWindows } = shell;
  const tray = new TrayHandler(running, {
    showMainWindow: actions.showMainWindow,
    showDocumentEditor: actions.showDocumentEditorWindow,
    showTimerApp: actions.toggleTimerWindow,
    showTimeAssistant: () => void actions.openTimeAssistantTab(),
    showSettings: () => smallWindows.showSettings(),
    showQuickLogTime: () => smallWindows.showQuickLogTimeWindow(),
    showQuickAddTask: () => smallWindows.showQuickAddTaskWindow(),
    showNotepad: () => smallWindows.showNotepadWindow(),
    showSendFeedback: () => smallWindows.showSendFeedback(),
    showReportProblem: () => smallWindows.showReportProblem(),
    switchAccount: actions.switchAccount,
    pauseTimeAssistant: (minutes) => running.timeAssistantService?.pause({ minutes }),
    resumeTimeAssistant: () => running.timeAssistantService?.resume(),
    saveStayOnTop: (stayOnTop) => saveSettings(ipcContext, { stayOnTop }),
    quit: () => void shell.requestUserQuit(),
  });
  running.trayHandler = tray;
  tray.setTimeAssistantStatus(running.timeAssistantService?.getStatus() ?? null);
  const { settings, accounts } = stored;
  if (settings) tray.updateFromSettings(settings);
  const account =
    accounts.find(({ uuid }) => uuid === settings?.lastSelectedAccountUuid) ?? accounts[0];
  if (account) tray.updateAccounts([...accounts], account.uuid);
}

/** A shortcut that was cleared comes back with its default at every start. */
export function registerShortcuts({ menus }: Shell, { settings }: StoredState): void {
  const shortcuts = completeShortcuts(settings, { fillEmpty: true });
  menus.registerGlobalShortcuts(shortcuts);
  menus.applyDockMenu(shortcuts);
}
