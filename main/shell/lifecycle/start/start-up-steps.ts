import { messageOf } from '@common/errors/message-of';
import { registerAddAccount } from '@main/accounts/sign-in';
import { undoInterruptedRestore } from '@main/data/backup';
import { tellOfUnreadableData } from '@main/data/unreadable-data';
import { destroyUpdater, initUpdater, onUpdateAvailable } from '@main/support/updater';
import { app, powerMonitor, type BrowserWindow } from 'electron';
import { capabilitiesFor, DEFAULT_APP_MODE, resolveAppMode } from '../../app-mode/app-mode';
import type { IpcContext } from '../../contexts';
import { followDisplays } from '../../windows/display-changes';
import type { SmallWindows } from '../../windows/small-windows';
import { installActivation } from '../activation';
import { logAnalyticsRequests } from '../analytics-log';
import { getWindowIconPath } from '@main/shared/app-icon';
import { BootMark } from './boot-mark';
import type { Shell } from './compose-shell';
import { createTimeAssistant, createWindowOwners, watchIdleTabs } from './create-services';
import { firstPicture } from './first-picture';
import { keepHouse } from './housekeeping';
import { createIpcContext } from './ipc-context';
import { visibleParentWindow } from '@main/shared/windows/stand';
import { openMainWindow, openTabWindow } from './open-main-window';
import { anyMainWindow, primaryWindow } from '../main-windows';
import { followPower } from '../power-events';
import type { RunningApp } from '../running-app';
import { repairStartMenuShortcuts } from './start-menu-shortcuts';
import { readStoredState, type StoredState, takeUpAccounts, takeUpSettings } from './stored-state';
import { whenStartupSettles } from './start-up-settles';
import { createTray, registerShortcuts } from './tray-and-shortcuts';
import { createUpdateAttention } from '../update-attention';

/** Answers what pages ask; it comes from above, since its modules know the whole app. */
export type RegisterHandlers = (context: IpcContext, windows: SmallWindows) => void;

/**
 * The start, from the moment the app is ready. The order matters: pages send messages as soon as
 * they load, and find what the steps before have created.
 */
export async function runStartUp(shell: Shell, registerHandlers: RegisterHandlers): Promise<void> {
  const { running, menus, smallWindows, actions, links } = shell;
  const { logger, dataManager } = running;
  const { platform } = process;
  const { isPackaged } = app;
  const facts = { version: app.getVersion(), platform, isPackaged };
  logger.log('INFO', 'App', 'Application ready, initializing', facts);
  logAnalyticsRequests(logger);
  logger.log('INFO', 'Init', 'Starting Phase 2 initialization (TabWindow as main)');
  if (platform === 'win32') repairStartMenuShortcuts();

  const ipcContext = createIpcContext(shell);
  registerHandlers(ipcContext, smallWindows);
  registerAddAccount(shell.signIn);
  await undoInterruptedRestore();

  const settings = await takeUpSettings(running);
  const accounts = await takeUpAccounts(running, settings);
  const stored: StoredState = { settings, accounts };
  chooseAppMode(running, stored);
  const bootMark = new BootMark(dataManager, settings?.appModeBootPending === true);
  // A start that dies leads back to the full app: where that is chosen anyway there is nothing to mark.
  if (running.appMode !== DEFAULT_APP_MODE) await bootMark.set();
  await menus.setupMenu();

  createWindowOwners(shell, ipcContext);
  const isFirstWindowThere = firstPicture();
  createTimeAssistant(running, settings, isFirstWindowThere);
  createTray(shell, ipcContext, stored);
  await openMainWindow(running, actions, stored, { hasLinkWaiting: links.hasWaiting() });
  watchIdleTabs(running, settings);
  const findParent = (): BrowserWindow | null => visibleParentWindow(anyMainWindow(running));
  void isFirstWindowThere.then(async () => {
    // Whoever needs the data sooner has it loaded sooner.
    await dataManager.open();
    await tellOfUnreadableData({ dataManager, logger, findParent });
  });
  await startDocumentEditor(running, stored);
  // Its question may stay open for long.
  void shell.schemeClaim.begin(settings);
  links.releaseWaiting();
  bootMark.remove();

  const cleansActivity = settings !== null && running.capabilities.timeAssistant;
  keepHouse(running, { cleansActivity }).catch((error: unknown) =>
    running.logger.log('ERROR', 'Init', 'Housekeeping failed', { error: String(error) }),
  );

  surroundWindows(shell, stored);
}

/** What stands around the windows. A part that fails is missing from this run; the app goes on. */
function surroundWindows(shell: Shell, stored: StoredState): void {
  const { running, smallWindows, actions } = shell;
  const parts = {
    'Power events': () => followPower(running),
    'The displays': followDisplays,
    'The spare window': () => prepareSpareWindow(shell),
    'The link scheme': () => watchLinkScheme(shell),
    'The dock icon': () => showDockIcon(running),
    'The updater': () => startUpdater(shell),
    'The tray': () => running.trayHandler?.show(),
    'The global shortcuts': () => registerShortcuts(shell, stored),
    Activation: () =>
      installActivation(running, {
        smallWindows,
        openTimerWindow: () => actions.ensureTimerWindow(),
        openTabWindow: async () => openTabWindow(running, await readStoredState(running)),
      }),
  };
  for (const [name, setUp] of Object.entries(parts)) {
    try {
      setUp();
    } catch (error) {
      const data = { error: messageOf(error) };
      running.logger.log('ERROR', 'Init', `${name} could not be set up`, data);
    }
  }
}

/** macOS gives a run from source the icon of Electron. */
function showDockIcon({ logger }: RunningApp): void {
  if (!app.dock) return;
  if (!app.isPackaged) app.dock.setIcon(getWindowIconPath());
  void app.dock.show();
  logger.log('INFO', 'Init', 'macOS dock icon shown (Phase 2: TabWindow is main)');
}

function chooseAppMode(running: RunningApp, { settings, accounts }: StoredState): void {
  const bootPending = settings?.appModeBootPending === true;
  const resolution = resolveAppMode({ settings, accounts, bootPending });
  const { mode: appMode, documentEditor, source, coercedFrom } = resolution;
  running.appMode = appMode;
  running.capabilities = capabilitiesFor(appMode, { documentEditor });
  const message = coercedFrom ? 'App mode coerced to the default' : 'App mode resolved';
  const data = { appMode, documentEditor, source, coercedFrom };
  running.logger.log(coercedFrom ? 'WARN' : 'INFO', 'Init', message, data);
}

async function startDocumentEditor(running: RunningApp, stored: StoredState): Promise<void> {
  if (!running.capabilities.documentEditor) return;
  const { settings } = stored;
  try {
    await running.documentEditorService?.start({ accounts: [...stored.accounts], settings });
  } catch (error) {
    const data = { error: String(error) };
    running.logger.log('ERROR', 'DocumentEditor', 'Document Editor failed to start', data);
  }
}

/** Starting comes first: it needs every core. */
function prepareSpareWindow({ running, smallWindows }: Shell): void {
  const settled = whenStartupSettles(() => primaryWindow(running), { settleMs: 5000 });
  void settled.then(() => smallWindows.prepareSpare());
}

/** Another program may have taken the links while nobody was at the app. */
function watchLinkScheme({ schemeClaim }: Shell): void {
  const recheck = (): void => void schemeClaim.recheck();
  app.on('browser-window-focus', recheck);
  powerMonitor.on('resume', recheck);
}

function startUpdater({ running, smallWindows, requestUserQuit }: Shell): void {
  initUpdater({ requestUserQuit });
  onUpdateAvailable(createUpdateAttention(running, smallWindows));
  app.on('will-quit', destroyUpdater);
}
