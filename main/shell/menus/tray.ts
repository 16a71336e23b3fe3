import type { AccountRecord } from '@common/accounts/records';
import type { SettingsRecord } from '@common/settings/records';
import { DEFAULT_SHORTCUT_SETTINGS } from '@common/settings/shortcuts';
import { pauseState, type PausableStatus } from '@common/time-assistant/pause';
import type { TrayTimer } from '@common/timers/records';
import { sendOnceLoaded, sendToPage } from '@main/shared/registration';
import { app, BrowserWindow, Menu, Tray } from 'electron';
import path from 'node:path';
import type { RunningApp } from '../lifecycle/running-app';
import { completeShortcuts } from '../settings/complete-shortcuts';
import { setOnTop } from '@main/shared/windows/in-sight';
import { bringToFront, isAlive, isInSight } from '@main/shared/windows/stand';
import { trayMenuTemplate, type TimerControls, type TrayActions } from './tray-menu';

const REBUILD_DELAY_MS = 200;
/** Windows needs a while for a menu's first opening, so that happens out of sight. */
const WARM_UP_DELAY_MS = 500;
const WARM_UP_MS = 10;

/**
 * The icon beside the clock with its menu. Windows that open before it is shown are heard all the same.
 * Linux has none; there every call is harmless.
 */
export class TrayHandler {
  #tray: Tray | null = null;
  #showTrayTime = false;
  #title = '';
  #stayOnTop = false;
  #shortcuts = DEFAULT_SHORTCUT_SETTINGS;
  #currentTimer: TrayTimer | null = null;
  #accounts: readonly AccountRecord[] = [];
  #currentAccountUuid: string | null = null;
  #timeAssistant: PausableStatus | null = null;
  #rebuildTimer: NodeJS.Timeout | undefined;
  #warmUpTimer: NodeJS.Timeout | undefined;

  constructor(
    private readonly running: Pick<RunningApp, 'capabilities' | 'timerAppWindowManager'>,
    private readonly actions: TrayActions,
  ) {}

  show(): void {
    if (process.platform === 'linux' || this.#tray || app.mustQuit) return;
    this.#tray = new Tray(iconPath());
    this.#tray.setToolTip('Lumivane');
    this.#showTitle();
    this.#rebuild();
    // macOS opens the menu with a click.
    if (process.platform !== 'win32') return;
    this.#tray.on('click', () => this.#handleClick());
    this.#warmUp();
  }

  get currentTimer(): TrayTimer | null {
    return this.#currentTimer;
  }

  /** Soon, and once for calls that come together. */
  updateMenu(): void {
    clearTimeout(this.#rebuildTimer);
    this.#rebuildTimer = setTimeout(() => this.#rebuild(), REBUILD_DELAY_MS);
  }

  updateFromSettings(settings: Partial<SettingsRecord>): void {
    this.#showTrayTime = settings.showTrayTime === true;
    this.#stayOnTop = settings.stayOnTop === true;
    this.#shortcuts = completeShortcuts(settings);
    this.#showTitle();
    this.#rebuild();
  }

  updateCurrentTimer(timer: TrayTimer | null): void {
    const before = this.#currentTimer;
    this.#currentTimer = timer && { _id: timer._id, name: timer.name, active: timer.active };
    if (timer?._id !== before?._id || timer?.active !== before?.active) this.#rebuild();
  }

  updateAccounts(accounts: readonly AccountRecord[], currentAccountUuid: string | null): void {
    this.#accounts = accounts;
    this.#currentAccountUuid = currentAccountUuid;
    this.#rebuild();
  }

  setTimeAssistantStatus(status: PausableStatus | null): void {
    const before = this.#timeAssistant;
    this.#timeAssistant = status;
    const hasChanged =
      status?.isRunning !== before?.isRunning ||
      status?.isPaused !== before?.isPaused ||
      status?.pausedUntil !== before?.pausedUntil;
    if (hasChanged) this.#rebuild();
  }

  setTitle(title: string): void {
    this.#title = title;
    this.#showTitle();
  }

  /** Takes the icon away for good; later calls find none, as on Linux. */
  hide(): void {
    clearTimeout(this.#rebuildTimer);
    clearTimeout(this.#warmUpTimer);
    this.#tray?.destroy();
    this.#tray = null;
  }

  /** Beside the icon, where only macOS has room for it. */
  #showTitle(): void {
    if (process.platform === 'darwin') this.#tray?.setTitle(this.#showTrayTime ? this.#title : '');
  }

  get #timerWindow(): BrowserWindow | null {
    const window = this.running.timerAppWindowManager?.window;
    return isAlive(window) ? window : null;
  }

  #isTimerVisible(): boolean {
    return isInSight(this.#timerWindow);
  }

  readonly #timerControls: TimerControls = {
    toggleTimer: () => {
      const window = this.#timerWindow;
      if (!window) this.actions.showTimerApp();
      else if (this.#isTimerVisible()) window.hide();
      else this.#reveal(window);
      this.#rebuild();
    },
    startTimer: () => this.#tellTimer('start-selected-timer'),
    pauseTimer: () => this.#tellTimer('stop-selected-timer'),
    toggleStayOnTop: () => {
      this.#stayOnTop = !this.#stayOnTop;
      const window = this.#timerWindow;
      if (window) {
        setOnTop(window, this.#stayOnTop);
        sendToPage(window.webContents, 'update-stay-on-top', this.#stayOnTop);
      } else void this.#saveStayOnTop();
      this.#rebuild();
    },
    addTimer: () => this.#tellTimer('show-add-timer', { reveal: true }),
    logTime: () => this.#tellTimer('show-log-time', { reveal: true }),
  };

  /** A window that isn't there yet opens instead. */
  #tellTimer(
    message: 'start-selected-timer' | 'stop-selected-timer' | 'show-add-timer' | 'show-log-time',
    { reveal = false } = {},
  ): void {
    const window = this.#timerWindow;
    if (!window) return this.actions.showTimerApp();
    if (reveal) this.#reveal(window);
    sendOnceLoaded(window.webContents, message);
  }

  #reveal(window: BrowserWindow): void {
    window.setSkipTaskbar(!this.running.capabilities.timerIsPrimary);
    bringToFront(window);
  }

  async #saveStayOnTop(): Promise<void> {
    // The window opens all the same.
    await this.actions.saveStayOnTop(this.#stayOnTop).catch(() => undefined);
    this.actions.showTimerApp();
  }

  #handleClick(): void {
    const { capabilities, timerAppWindowManager } = this.running;
    const window = this.#timerWindow;
    if (!capabilities.trayTimerControls) this.actions.showMainWindow();
    // The menu's item says that it hides it, but whoever clicks looks for a Timer that lies behind the tabs.
    else if (isInSight(window) && !timerAppWindowManager?.isSeen()) this.#reveal(window);
    else this.#timerControls.toggleTimer();
  }

  #rebuild(): void {
    if (!this.#tray) return;
    const template = trayMenuTemplate(
      {
        capabilities: this.running.capabilities,
        isTimerVisible: this.#isTimerVisible(),
        currentTimer: this.#currentTimer,
        stayOnTop: this.#stayOnTop,
        shortcuts: this.#shortcuts,
        accounts: this.#accounts,
        currentAccountUuid: this.#currentAccountUuid,
        timeAssistant: pauseState(this.#timeAssistant),
      },
      this.actions,
      this.#timerControls,
      { isMac: process.platform === 'darwin' },
    );
    this.#tray.setContextMenu(Menu.buildFromTemplate(template));
  }

  #warmUp(): void {
    this.#warmUpTimer = setTimeout(() => {
      const inFront = BrowserWindow.getFocusedWindow();
      this.#tray?.popUpContextMenu();
      this.#warmUpTimer = setTimeout(() => {
        this.#tray?.closeContextMenu();
        // The menu took the keyboard from it, and gives it to nobody.
        if (isAlive(inFront)) inFront.focus();
      }, WARM_UP_MS);
    }, WARM_UP_DELAY_MS);
  }
}

/** macOS colours the image of its icon itself. */
function iconPath(): string {
  const file = process.platform === 'darwin' ? 'tray-macTemplate.png' : 'iconset.ico';
  return path.join(app.getAppPath(), 'assets/images', file);
}
