import type { Platform } from '@common/shell/records';
import type { SchemeClaim } from '@main/document-editor/links/scheme-claim';
import { getUpdateState } from '@main/support/updater';
import type { TimerStartBroker } from '@main/timer/requests/timer-start-broker';
import type { TimeSummaryRequest } from '@main/timer/requests/time-summary-request';
import type { CloseAction } from '@main/shared/windows/closing';
import type { IpcContext } from '../../contexts';
import type { AppMenus } from '../../menus/app-menus';
import type { SmallWindows } from '../../windows/small-windows';
import type { AppActions } from '../app-actions';
import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import type { IncomingLinks } from '../incoming-links';
import {
  closeActionFor,
  documentEditorWindowOf,
  openDocumentCount,
  primaryWindow,
  tabWindowOf,
  timerWindowOf,
} from '../main-windows';
import type { RunningApp } from '../running-app';

/** What the contexts are made of. */
export interface ContextParts {
  running: RunningApp;
  actions: AppActions;
  smallWindows: SmallWindows;
  menus: AppMenus;
  links: IncomingLinks;
  schemeClaim: SchemeClaim;
  requestUserQuit: IpcContext['requestUserQuit'];
  timerStartBroker: TimerStartBroker;
  timeSummaryRequest: TimeSummaryRequest;
}

function closeActionIn(running: RunningApp): IpcContext['closeActionFor'] {
  return (window): CloseAction => {
    const { documentEditorIsPrimary, timerIsPrimary } = running.capabilities;
    return closeActionFor({
      isPrimary: window === primaryWindow(running),
      tabsArePrimary: !documentEditorIsPrimary && !timerIsPrimary,
      hasOpenDocuments: openDocumentCount(running) > 0,
    });
  };
}

/** The app as the handlers of messages see it. */
export function createIpcContext(parts: ContextParts): IpcContext {
  const { running, actions, smallWindows, menus } = parts;
  const { dataManager, logger, sessionManager, tabStateManager } = running;
  const closeAction = closeActionIn(running);

  return {
    dataManager,
    logger,
    sessionManager,
    tabStateManager,
    setupMenu: menus.setupMenu,
    openTimeAssistantTab: actions.openTimeAssistantTab,
    registerGlobalShortcuts: menus.registerGlobalShortcuts,
    getShortcutStatus: menus.getShortcutStatus,
    getWindowBackgroundColor: actions.getWindowBackgroundColor,
    // The app is built for these three only.
    platformString: process.platform as Platform,
    showQuickLogTimeWindow: smallWindows.showQuickLogTimeWindow,
    showQuickAddTaskWindow: smallWindows.showQuickAddTaskWindow,
    showNotepadWindow: smallWindows.showNotepadWindow,
    applyDockMenu: menus.applyDockMenu,
    primaryWindow: () => primaryWindow(running),
    switchAccount: actions.switchAccount,
    isPrimaryWindow: (window) => window !== null && window === primaryWindow(running),
    closingWindowShouldQuit: (window) => closeAction(window) === 'quit',
    closeActionFor: closeAction,
    requestUserQuit: parts.requestUserQuit,
    noteHiddenWhileEditing(window) {
      if (window === tabWindowOf(running)) running.tabWindowManager?.noteStillRunning();
    },
    setWebsocketAuthState(state) {
      running.websocketAuthState = state;
    },
    get appMode() {
      return running.appMode;
    },
    get capabilities() {
      return running.capabilities;
    },
    get timeAssistantService() {
      return running.timeAssistantService;
    },
    get timeTrackingPipeline() {
      return running.timeTrackingPipeline;
    },
    get documentEditorService() {
      return running.documentEditorService;
    },
    get documentEditorWindow() {
      return documentEditorWindowOf(running);
    },
    get uploadToast() {
      return running.uploadToast;
    },
    showDocumentEditorWindow: actions.showDocumentEditorWindow,
    registerDocumentEditorProtocol: parts.schemeClaim.registerDocumentEditorProtocol,
    async refreshDocumentEditorAccounts() {
      if (!running.capabilities.documentEditor) return;
      // The service keeps the accounts that it has.
      const accounts = await dataManager.getAccounts().catch(() => null);
      if (accounts) running.documentEditorService?.setAccounts(accounts);
    },
    get tabWindowManager() {
      return running.tabWindowManager;
    },
    get timerAppWindowManager() {
      return running.timerAppWindowManager;
    },
    get trayHandler() {
      return running.trayHandler;
    },
    get settingsWindow() {
      return smallWindows.settingsWindow;
    },
    timerStartBroker: parts.timerStartBroker,
    timeSummaryRequest: parts.timeSummaryRequest,
    get powerProfileManager() {
      return running.powerProfileManager;
    },
    getUpdateChannel: getChannel,
    getUpdateState,
    isManagedBuild,
    get tabWindow() {
      return tabWindowOf(running);
    },
    get timerAppWindow() {
      return timerWindowOf(running);
    },
    get debugWindow() {
      return smallWindows.debugWindow;
    },
    get websocketAuthState() {
      return running.websocketAuthState;
    },
    // Windows that open later carry it too.
    get currentWindowBackgroundColor() {
      return actions.getWindowBackgroundColor();
    },
    set currentWindowBackgroundColor(color) {
      running.defaultBackgroundColor = color;
    },
    askWhereToSaveDownloads: false,
  };
}
