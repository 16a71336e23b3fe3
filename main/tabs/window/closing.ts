import { applyCloseAction } from '@main/shared/windows/closing';
import { app, type BrowserWindow, type Event } from 'electron';
import type { TabWindowParts } from '../parts';
import { noteStillRunning } from './still-running';

/** Saves everything first: whether the window closes, hides or takes the app with it. */
export function closeWindow(
  parts: TabWindowParts,
  window: BrowserWindow,
  event: Event,
  savePlacement: () => Promise<void>,
): void {
  const { context } = parts;
  parts.log('INFO', 'TabWindow close requested, quitting application');
  void savePlacement();
  parts.liveTabs.saveTabStateFromBrowserViews();
  context.tabStateManager.flushSync();
  if (app.mustQuit) return;

  const action = context.closeActionFor(window);
  applyCloseAction(event, window, action, context.requestUserQuit);
  if (action === 'hide') noteStillRunning();
}

/** Ends what lived in the window. Once is enough: another window may have taken its place. */
export function endWindow(parts: TabWindowParts, window: BrowserWindow): void {
  const { state } = parts;
  if (state.window !== window) return;
  parts.overlays.destroyOverlays();
  parts.fileLinkProbe.closeAll();
  parts.leftPages.closeAll();
  const pages = parts.liveViews().map(([, { page }]) => page);

  state.window = null;
  state.accountUuid = null;
  state.initialUrl = null;
  state.activeTabId = null;
  state.windowWasSuspended = false;
  state.windowThrottled = false;
  state.tabBarEditing = false;
  const ofTabs = [
    state.browserViews,
    state.pendingTabCreations,
    state.pinnedTabIds,
    state.homeTabIds,
    state.tabsAwaitingActivation,
    state.tabLastActiveAt,
    state.tabCrashState,
    state.tabProjectColor,
  ];
  for (const entries of ofTabs) entries.clear();
  for (const accountUuid of state.reauthArmedAccounts) {
    parts.context.sessionManager.stopWatchingForReauthentication(accountUuid);
  }
  state.reauthArmedAccounts.clear();
  for (const page of pages) page.close();
}
