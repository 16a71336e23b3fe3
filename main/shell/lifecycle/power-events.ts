import { sendToPage } from '@main/shared/registration';
import { createSystemAwayTracker } from '@main/timer/away/system-away-tracker';
import { app, powerMonitor, type Event } from 'electron';
import { primaryWindow, timerWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

/** Sleep and lock: the live-update socket, the sessions and the timers follow. */
export function followPower(running: RunningApp): void {
  const log = (message: string): void => running.logger.log('INFO', 'Main', message);
  const fail = (message: string, error: unknown): void =>
    running.logger.log('ERROR', 'Main', message, { error: String(error) });
  const controlSocket = (command: 'connect' | 'disconnect'): void =>
    sendToPage(primaryWindow(running)?.webContents, 'websocket-control', command);
  const syncTimers = (reason: 'resume' | 'unlock'): void =>
    sendToPage(timerWindowOf(running)?.webContents, 'timer-sync-refresh', reason);

  const away = createSystemAwayTracker({
    powerMonitor,
    send: (event) => sendToPage(timerWindowOf(running)?.webContents, 'system-away', event),
    log: (message, data) => running.logger.log('INFO', 'SystemAway', message, data),
  });

  async function wakeUp(): Promise<void> {
    const accounts = await running.dataManager.getAccounts().catch((error: unknown) => {
      fail('The accounts could not be read', error);
      return [];
    });
    if (accounts.length > 0) {
      await running.sessionManager
        .ensureAccountSessions(accounts)
        .catch((error: unknown) => fail('The sessions could not be renewed', error));
    }
    controlSocket('connect');
    log('System resumed — reconnected WebSocket');
    syncTimers('resume');
  }

  powerMonitor.on('suspend', () => {
    controlSocket('disconnect');
    log('System suspending — disconnected WebSocket');
    away.suspend();
  });
  powerMonitor.on('resume', () => {
    log('System resumed');
    away.resume();
    if (running.capabilities.documentEditor) running.documentEditorService?.recheckAll();
    void wakeUp();
  });
  powerMonitor.on('lock-screen', () => away.lock());
  powerMonitor.on('unlock-screen', () => {
    syncTimers('unlock');
    away.unlock();
    running.uploadToast?.screenUnlocked();
  });
  // Elsewhere the system has the app quit, or tells its windows.
  if (process.platform === 'linux') powerMonitor.on('shutdown', quitFirst);
}

/**
 * The computer waits some seconds for an app that holds it back, and ends the others as they stand.
 * Electron's typings leave the event out.
 */
function quitFirst(event?: Event): void {
  event?.preventDefault();
  app.quit();
}
