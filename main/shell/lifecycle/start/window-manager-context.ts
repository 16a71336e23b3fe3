import { pauseState } from '@common/time-assistant/pause';
import { sendToPage } from '@main/shared/registration';
import type { OptionsMenuActions, WindowManagerContext } from '@main/tabs/context';
import type { IpcContext } from '../../contexts';
import type { TimerWindowContext } from '@main/timer/timer-app-window-manager';
import type { PowerProfileManager } from '@main/tabs/lifecycle/power-profile-manager';
import { getWindowIconPath } from '@main/shared/app-icon';
import { isManagedBuild } from '@main/shared/build-identity';
import type { ContextParts } from './ipc-context';
import { setupWindowCSP } from '@main/accounts/content-policy';
import { timerWindowOf } from '../main-windows';

interface WindowManagerParts extends ContextParts {
  ipcContext: IpcContext;
  powerProfileManager: PowerProfileManager;
}

/** The app as the owners of the tabbed and the Timer window see it. */
export function createWindowManagerContext(
  parts: WindowManagerParts,
): WindowManagerContext & TimerWindowContext {
  const { running, actions, menus, ipcContext } = parts;
  const { dataManager, sessionManager, tabStateManager, logger } = running;

  return {
    dataManager,
    sessionManager,
    tabStateManager,
    logger,
    platformString: ipcContext.platformString,
    closeActionFor: ipcContext.closeActionFor,
    requestUserQuit: parts.requestUserQuit,
    handleDocumentEditorLink: parts.links.takeFromTab,
    getWindowIconPath,
    getWindowBackgroundColor: actions.getWindowBackgroundColor,
    setupWindowCSP,
    powerProfileManager: parts.powerProfileManager,
    get capabilities() {
      return running.capabilities;
    },
    buildShowTimerMenuItems: menus.buildShowTimerMenuItems,
    buildHelpMenuItems: menus.buildHelpMenuItems,
    startTimerForTask: (request) => parts.timerStartBroker.request(request),
    getOptionsMenuContext: () => ({
      capabilities: running.capabilities,
      timerVisible: running.timerAppWindowManager?.isSeen() ?? false,
      shortcuts: menus.registeredShortcuts(),
      selectedTimer: selectedTimer(running.trayHandler?.currentTimer),
      updatesManaged: isManagedBuild(),
      timeAssistantPause: pauseState(running.timeAssistantService?.getStatus()),
    }),
    optionsMenuActions: createOptionsMenuActions(parts),
    applyDockMenu: menus.applyDockMenu,
    isTimeAssistantRecording() {
      const service = running.timeAssistantService;
      return service !== null && service.isRunning && !service.isPaused;
    },
    get trayHandler() {
      return running.trayHandler;
    },
  };
}

function selectedTimer(timer: { name?: string } | null | undefined): { name: string } | null {
  return timer ? { name: timer.name ?? '' } : null;
}

function createOptionsMenuActions(parts: WindowManagerParts): OptionsMenuActions {
  const { running, actions, smallWindows } = parts;
  return {
    toggleTimer: actions.toggleTimerWindow,
    openTimeAssistant: () => void actions.openTimeAssistantTab(),
    openNotepad: () => smallWindows.showNotepadWindow(),
    openQuickAddTask: () => smallWindows.showQuickAddTaskWindow(),
    openQuickLogTime: () => smallWindows.showQuickLogTimeWindow(),
    openQuickLogTimeWithText: (text) => smallWindows.showQuickLogTimeWindow({ prefill: { text } }),
    openManageAccounts: smallWindows.showManageAccounts,
    openSettings: smallWindows.showSettings,
    quit: () => void parts.requestUserQuit(),
    logTime() {
      const window = timerWindowOf(running);
      if (!window) {
        actions.toggleTimerWindow();
        return;
      }
      actions.showTimerWindow();
      sendToPage(window.webContents, 'show-log-time');
    },
    showTimeSummary: () => void parts.timeSummaryRequest.request(),
    checkForUpdates: (options = {}) =>
      smallWindows.showSettings({ ...options, tab: 'about', checkForUpdates: true }),
    openReportProblem: smallWindows.showReportProblem,
    openSendFeedback: smallWindows.showSendFeedback,
    pauseTimeAssistant: (minutes) =>
      running.timeAssistantService?.pause(minutes ? { minutes } : {}),
    resumeTimeAssistant: () => running.timeAssistantService?.resume(),
  };
}
