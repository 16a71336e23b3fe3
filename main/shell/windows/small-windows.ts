import type { UpdateInfo } from '@common/updates/records';
import type { BrowserWindow } from 'electron';
import type { IpcContext } from '../contexts';
import { log } from '@main/shared/logger';
import { AppWindows } from './app-windows';
import { placeOver } from '@main/shared/windows/placement';
import { QuickWindows } from './quick-windows';
import type { WindowRequest } from '@main/shared/windows/requests';
import { bringToFront } from '@main/shared/windows/stand';
import { SpareWindow } from './spare-window';
import { TaskWindows } from './task-windows';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS, type SmallWindowName } from './window-table';

/** What the small windows need of the entry. Getters and functions are asked at each use. */
export interface SmallWindowsHost extends Pick<
  IpcContext,
  | 'platformString'
  | 'getWindowBackgroundColor'
  | 'primaryWindow'
  | 'tabWindow'
  | 'timerAppWindow'
  | 'timerAppWindowManager'
> {
  /** macOS: false while another app is the active one. */
  isAppActive(): boolean;
  getWindowIconPath(): string;
  setupWindowCSP(window: BrowserWindow): void;
  /** Creates the Timer window when there is none. */
  ensureTimerWindow(options: { stealFocus: boolean }): Promise<BrowserWindow | null>;
  offeredUpdate(): UpdateInfo | null;
  isUpdateDownloading(): boolean;
  checkForUpdatesNow(): Promise<unknown>;
}

/** Each of them exists at most once. The openers can be passed on without their object. */
export type SmallWindows = ReturnType<typeof createSmallWindows>;

export function createSmallWindows(host: SmallWindowsHost) {
  const spare = new SpareWindow(host);
  const quick = new QuickWindows(host, spare);
  const task = new TaskWindows(host, quick.quickLogTime);
  const app = new AppWindows(host);
  const debug = new WindowSlot(SMALL_WINDOWS.debug, host);
  const generalDebug = new WindowSlot(SMALL_WINDOWS.generalDebug, host);

  const slots: Record<SmallWindowName, Pick<WindowSlot, 'window' | 'close'>> = {
    quickLogTime: quick.quickLogTime,
    quickAddTask: quick.quickAddTask,
    notepad: quick.notepad,
    logTime: task.logTime,
    selectTask: task.selectTask,
    addTimer: task.addTimer,
    settings: app.settings,
    manageAccounts: app.manageAccounts,
    reportProblem: app.reportProblem,
    sendFeedback: app.sendFeedback,
    update: app.update,
    debug,
    generalDebug,
  };

  function showDebug(slot: WindowSlot, opening: string): void {
    slot.attempt(() => {
      if (slot.window) {
        bringToFront(slot.window);
        return;
      }
      log('INFO', slot.look.component, opening);
      const over = host.tabWindow ?? host.timerAppWindow ?? host.primaryWindow();
      slot.open({ place: placeOver(over, slot.look.size), stand: {}, handOver: null });
    });
  }

  async function toggleTimerWindow(): Promise<void> {
    try {
      const manager = host.timerAppWindowManager;
      if (manager?.isValid()) {
        manager.toggle({ moveToActiveMonitor: true, stealFocus: false });
        log('INFO', 'Shortcuts', 'Timer window toggled via shortcut');
      } else if (await host.ensureTimerWindow({ stealFocus: false })) {
        log('INFO', 'Shortcuts', 'Timer window created via shortcut');
      }
    } catch (error) {
      log('ERROR', 'Shortcuts', 'Error toggling timer window', { error: String(error) });
    }
  }

  return {
    showQuickLogTimeWindow: (request: WindowRequest = {}) =>
      quick.quickLogTime.attempt(() => quick.showQuickLogTime(request)),
    showQuickAddTaskWindow: (request: WindowRequest = {}) =>
      quick.quickAddTask.attempt(() => quick.showQuickAddTask(request)),
    showNotepadWindow: (request: WindowRequest = {}) =>
      quick.notepad.attempt(() => quick.showNotepad(request)),
    showSettings: (request: WindowRequest = {}) =>
      app.settings.attempt(() => app.showSettings(request)),
    showManageAccounts: (request: WindowRequest = {}) =>
      app.manageAccounts.attempt(() => app.showManageAccounts(request)),
    showReportProblem: (request: WindowRequest = {}) =>
      app.reportProblem.attempt(() => app.showSupport(app.reportProblem, request)),
    showSendFeedback: (request: WindowRequest = {}) =>
      app.sendFeedback.attempt(() => app.showSupport(app.sendFeedback, request)),
    showUpdateWindow: (request: WindowRequest = {}) =>
      app.update.attempt(() => app.showUpdate(request)),
    showDebugWindow: () => showDebug(debug, 'Opening debug window'),
    showGeneralDebugWindow: () => showDebug(generalDebug, 'Opening general debug window'),
    toggleTimerWindowFromShortcut: () => void toggleTimerWindow(),

    offeredUpdate: () => host.offeredUpdate(),

    /** From then on the quick windows open much faster. */
    prepareSpare: () => spare.prepare(),

    /** With the hand-over data of their pages. */
    quick,
    task,

    windowOf: (name: SmallWindowName): BrowserWindow | null => slots[name].window,
    close: (name: SmallWindowName): void => slots[name].close(),
    get settingsWindow(): BrowserWindow | null {
      return app.settings.window;
    },
    get updateWindow(): BrowserWindow | null {
      return app.update.window;
    },
    get debugWindow(): BrowserWindow | null {
      return debug.window;
    },
    /** Quick Log Time, Quick Add Task or the notepad is open: activation leaves the others alone. */
    isQuickWindowOpen: (): boolean => quick.isOpen(),
  };
}
