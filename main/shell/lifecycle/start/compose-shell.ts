import type { Platform } from '@common/shell/records';
import { createSignIn, isBrowserSignInCallback, type SignIn } from '@main/accounts/sign-in';
import { sendToPage } from '@main/shared/registration';
import { checkForUpdatesNow, isUpdateDownloading } from '@main/support/updater';
import { whenTypingRests } from '@main/shared/typing-rest';
import { createTimerStartBroker } from '@main/timer/requests/timer-start-broker';
import { createTimeSummaryRequest } from '@main/timer/requests/time-summary-request';
import { createSignInHost } from '../../accounts/sign-in-host';
import { createAppMenus } from '../../menus/app-menus';
import { keptDrafts } from '../../windows/kept-drafts';
import { createSmallWindows } from '../../windows/small-windows';
import { followAppActivity } from '../app-activity';
import { notepad } from '@main/notepad';
import { getWindowIconPath } from '@main/shared/app-icon';
import { createAppActions } from '../app-actions';
import { createCleanUp } from '../quit/clean-up';
import { createDocumentEditorLinks } from '../document-editor-links';
import { createIncomingLinks } from '../incoming-links';
import type { ContextParts } from './ipc-context';
import { setupWindowCSP } from '@main/accounts/content-policy';
import { primaryWindow, tabWindowOf, timerWindowOf } from '../main-windows';
import type { RunningApp } from '../running-app';
import { createPageSaving } from '../quit/save-pages';
import { createUserQuit } from '../quit/user-quit';

/** The shell's parts, joined. */
export interface Shell extends ContextParts {
  signIn: SignIn;
  cleanupBeforeQuit: () => Promise<void>;
}

/** Joins the shell's parts. Nothing shows or starts yet. */
export function composeShell(running: RunningApp): Shell {
  const actions = createAppActions(running);
  const { ensureTimerWindow, showTimerWindow, getWindowBackgroundColor } = actions;
  const getCapabilities = () => running.capabilities;
  const { savePages, saveTexts } = createPageSaving(running);
  const userQuit = createUserQuit(running, {
    saveTexts,
    unsavedTexts: () => [
      ['note', notepad.hasUnsavedNotes && smallWindows.windowOf('notepad')],
      ['task', keptDrafts.quickAddTask.isUnsaved && smallWindows.windowOf('quickAddTask')],
      ['time log', keptDrafts.quickLogTime.isUnsaved && smallWindows.windowOf('quickLogTime')],
      ['time log', keptDrafts.logTime.isUnsaved && smallWindows.windowOf('logTime')],
      ['feedback', keptDrafts.sendFeedback.isUnsaved && smallWindows.windowOf('sendFeedback')],
    ],
    formWindows: () => [
      ['the Timer', timerWindowOf(running)],
      ['"Add timer"', smallWindows.windowOf('addTimer')],
      ['"Report a problem"', smallWindows.windowOf('reportProblem')],
    ],
  });

  const smallWindows = createSmallWindows({
    platformString: process.platform as Platform,
    getWindowBackgroundColor,
    getWindowIconPath,
    setupWindowCSP,
    isAppActive: followAppActivity(),
    primaryWindow: () => primaryWindow(running),
    get tabWindow() {
      return tabWindowOf(running);
    },
    get timerAppWindow() {
      return timerWindowOf(running);
    },
    get timerAppWindowManager() {
      return running.timerAppWindowManager;
    },
    ensureTimerWindow,
    offeredUpdate: () => running.offeredUpdate,
    isUpdateDownloading,
    checkForUpdatesNow,
  });

  const requestUserQuit: Shell['requestUserQuit'] = (prepare) => userQuit.request(prepare);
  const menus = createAppMenus({
    running,
    smallWindows,
    ensureTimerWindow,
    toggleTimerWindow: actions.toggleTimerWindow,
    switchAccount: actions.switchAccount,
    requestUserQuit,
  });

  const signIn = createSignIn(createSignInHost(running, actions));
  const { schemeClaim, routeDocumentEditorLink } = createDocumentEditorLinks(
    running,
    requestUserQuit,
  );
  const links = createIncomingLinks({
    isSignInCallback: isBrowserSignInCallback,
    handleSignInCallback: (link) => void signIn.handleCallback(link),
    canOpenDocuments: () =>
      running.capabilities.documentEditor && running.documentEditorService !== null,
    routeDocumentLink: (link, context) => void routeDocumentEditorLink(link, context),
  });

  return {
    running,
    actions,
    smallWindows,
    menus,
    signIn,
    links,
    schemeClaim,
    requestUserQuit,
    cleanupBeforeQuit: createCleanUp(running, {
      wentOnWithOpenDocuments: () => userQuit.wentOnWithOpenDocuments,
      savePages,
    }),
    timerStartBroker: createTimerStartBroker({
      getCapabilities,
      // Whoever starts a timer in a tab may write on there, and the Timer takes each space for a press.
      ensureTimerWindow: () => ensureTimerWindow({ unasked: true }),
      showTimerWindow: () =>
        void whenTypingRests({ mayTakeFront: true }).then((comes) => {
          if (comes) running.timerAppWindowManager?.show({ unasked: true });
        }),
      announce: ({ webContents }) => sendToPage(webContents, 'timer-start-pending'),
      notifyTabWindow: (result) =>
        sendToPage(tabWindowOf(running)?.webContents, 'start-timer-for-tab-result', result),
    }),
    timeSummaryRequest: createTimeSummaryRequest({
      getCapabilities,
      ensureTimerWindow,
      showTimerWindow,
      announce: ({ webContents }) => sendToPage(webContents, 'show-time-summary'),
    }),
  };
}
