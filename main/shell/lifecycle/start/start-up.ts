import { limitPermissionsOfAllSessions } from '@main/accounts/permissions';
import { attach as attachRememberMe } from '@main/accounts/remember-me-script';
import { install as installUserAgent } from '@main/accounts/user-agent';
import { crashEventLog } from '@main/support/report/crash-event-log';
import { getUpdateState } from '@main/support/updater';
import { app } from 'electron';
import { configureAppPrompt } from '@main/shared/prompt';
import { followSessionEnd } from '@main/shared/session-end';
import { followLastWindow } from '@main/shared/windows/attendants';
import { composeShell, type Shell } from './compose-shell';
import { followKeyboard } from '@main/shared/windows/in-sight';
import { bringForward, followModalEnds } from '@main/shared/windows/stand';
import { setupWindowCSP } from '@main/accounts/content-policy';
import { primaryWindow } from '../main-windows';
import { installProcessHandlers } from '../quit/process-end';
import { installQuitSequence } from '../quit/quit-sequence';
import { relaunchApp } from '@main/shared/relaunch';
import { followTyping } from '@main/shared/typing-rest';
import { createRunningApp, type RunningApp } from '../running-app';
import { APP_USER_MODEL_ID } from './start-menu-shortcuts';
import { runStartUp, type RegisterHandlers } from './start-up-steps';

/** Everything that has to stand before the system reports the app ready. */
export function startApp(registerHandlers: RegisterHandlers): void {
  const running = createRunningApp();
  running.dataManager.look();
  const { logger } = running;
  crashEventLog.attach(app, logger);
  installUserAgent();
  limitPermissionsOfAllSessions(
    (address) => running.tabWindowManager?.isSiteOfTab(address) ?? false,
  );
  followTyping();
  configureAppPrompt({ prepareWindow: setupWindowCSP });
  if (process.platform === 'win32') app.setAppUserModelId(APP_USER_MODEL_ID);
  setEngineSwitches();

  const shell = composeShell(running);
  const { links, cleanupBeforeQuit } = shell;
  links.takeFromLaunch(process.argv);
  app.on('open-url', (event, url) => {
    if (app.mustQuit ? startAgain(shell, [url]) : links.takeFromSystem([url])) {
      event.preventDefault();
    }
  });
  app.on('second-instance', (_event, launchArguments) => {
    if (app.mustQuit) startAgain(shell, launchArguments);
    else if (!links.takeFromSystem(launchArguments)) comeForward(running);
  });
  // macOS starts no second one.
  app.on('activate', () => app.mustQuit && startAgain(shell, []));

  app.setName('Lumivane Desktop');
  const quit = installQuitSequence(running, cleanupBeforeQuit);
  const isQuitting = quit.isUnderWay;
  const endByFault = installProcessHandlers({ logger, cleanupBeforeQuit, isQuitting });
  followPagesAndWindows(running);
  followSessionEnd();
  // Without a window nobody could see the app or end it, and it would refuse to start again.
  app
    .whenReady()
    .then(() => runStartUp(shell, registerHandlers))
    .catch(endByFault);
}

function setEngineSwitches(): void {
  // It takes a window that other windows cover for hidden, and stops drawing it.
  app.commandLine.appendSwitch('disable-features', 'CalculateNativeWinOcclusion');
  if (process.env.LVDESK_PERF_CHROMIUM_TWEAKS !== '1') return;
  app.commandLine.appendSwitch('enable-gpu-rasterization');
  app.commandLine.appendSwitch('enable-zero-copy');
}

/** Somebody started the app while it quits: it comes back with the file that it was to open. */
function startAgain({ running, links }: Shell, launchArguments: readonly string[]): boolean {
  // The quit ends with its installation, which no new start may disturb.
  if (getUpdateState().downloadedVersion !== null) return false;
  const link = links.documentLinkIn(launchArguments);
  running.logger.log('INFO', 'App', 'Started while quitting, so the app starts again afterwards');
  relaunchApp({ extraArgs: link === undefined ? [] : [link] });
  return true;
}

/** Somebody started the app again. */
function comeForward(running: RunningApp): void {
  const window = primaryWindow(running);
  if (!window) {
    running.logger.log('WARN', 'App', 'Second instance detected but no primary window exists');
    return;
  }
  running.logger.log('INFO', 'App', 'Second instance detected, focusing existing window');
  bringForward(window);
}

function followPagesAndWindows(running: RunningApp): void {
  const { logger, sessionManager, dataManager } = running;
  app.on('web-contents-created', (_event, page) =>
    attachRememberMe(page, {
      isAccountSession: (session) => sessionManager.isAccountSession(session),
      isInConnect: (candidate) => running.tabWindowManager?.isInConnect(candidate) ?? false,
      async installationHosts() {
        const accounts = await dataManager.getAccounts();
        return accounts.flatMap(({ account }) => hostOf(account.installation.url));
      },
    }),
  );
  followLastWindow();
  followModalEnds();
  followKeyboard();
  app.on('window-all-closed', () => {
    const { platform } = process;
    if (platform === 'darwin') {
      logger.log('INFO', 'App', 'All windows closed, app remains in background (macOS)');
      return;
    }
    logger.log('INFO', 'App', 'All windows closed, quitting application', { platform });
    app.quit();
  });
}

function hostOf(address: string): string[] {
  return URL.canParse(address) ? [new URL(address).host.toLowerCase()] : [];
}
