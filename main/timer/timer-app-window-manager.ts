import type { SettingsRecord } from '@common/settings/records';
import { sendToPage } from '@main/shared/registration';
import type { WindowManagerContext } from '@main/shell/contexts';
import { appTitle } from '@main/shared/build-identity';
import { applyCloseAction } from '@main/shell/lifecycle/window-closing';
import { whenOthersExist } from '@main/shared/windows/attendants';
import {
  keepPlacement,
  PLACEMENT_KEYS,
  savedPlacement,
} from '@main/shared/windows/saved-placement';
import { loadLocalPage, localPagePreferences } from '@main/shared/windows/local-page';
import { displayOfAnchor } from '@main/shared/windows/placement';
import { BrowserWindow } from 'electron';

interface ShowOptions {
  /** To the display under the pointer. */
  moveToActiveMonitor?: boolean;
  stealFocus?: boolean;
}

/** The Timer window: hidden rather than closed, and opened again where it was left. */
export class TimerAppWindowManager {
  window: BrowserWindow | null = null;

  constructor(private readonly context: WindowManagerContext) {}

  async create(): Promise<void> {
    if (this.isValid()) {
      this.show();
      return;
    }
    const { context } = this;
    const isMac = context.platformString === 'darwin';
    const window = new BrowserWindow({
      ...context.constants.WINDOW_DIMENSIONS.MAIN,
      title: appTitle(),
      icon: context.getWindowIconPath(),
      backgroundColor: context.getWindowBackgroundColor(),
      show: false,
      ...(isMac
        ? { titleBarStyle: 'hidden', trafficLightPosition: { x: 20, y: 18 } }
        : { frame: false }),
      webPreferences: localPagePreferences(),
    });
    this.window = window;
    context.setupWindowCSP(window);
    const isLoaded = loadLocalPage(window, 'index');
    this.follow(window);
    try {
      await isLoaded;
    } catch (error) {
      if (this.window === window) this.window = null;
      endBesideOthers(window);
      throw error;
    }
  }

  isValid(): boolean {
    return this.window !== null && !this.window.isDestroyed();
  }

  show({ moveToActiveMonitor = false, stealFocus = true }: ShowOptions = {}): void {
    const { window } = this;
    if (!window || !this.isValid()) return;
    const { capabilities, platformString } = this.context;
    // Closing took it out.
    if (capabilities.timerIsPrimary && platformString !== 'darwin') window.setSkipTaskbar(false);
    if (window.isMinimized()) window.restore();
    if (moveToActiveMonitor) moveToPointer(window);
    if (!stealFocus) {
      window.showInactive();
      return;
    }
    window.show();
    window.focus();
  }

  focus(): void {
    if (this.isValid()) this.window?.focus();
  }

  toggle(options?: ShowOptions): void {
    if (!this.isValid()) {
      this.create().catch((error: unknown) => {
        this.log('ERROR', 'The Timer window could not be opened', { error: String(error) });
      });
      // Linux calls a minimised window visible.
    } else if (this.window?.isVisible() && !this.window.isMinimized()) this.window.hide();
    else this.show(options);
  }

  private follow(window: BrowserWindow): void {
    const { context } = this;
    const savePlacement = keepPlacement(window, PLACEMENT_KEYS.timerWindow, context.dataManager);
    window.on('page-title-updated', (event) => event.preventDefault());
    window.once('ready-to-show', () => void this.showWhereItWas(window));
    window.on('close', (event) => {
      void savePlacement();
      applyCloseAction(event, window, context.closeActionFor(window));
    });
    window.on('closed', () => {
      if (this.window === window) this.window = null;
    });
    window.on('maximize', () => sendToPage(window.webContents, 'window-maximized'));
    window.on('unmaximize', () => sendToPage(window.webContents, 'window-unmaximized'));
    const seenAfter = { show: true, restore: true, hide: false, minimize: false };
    for (const [change, isSeen] of Object.entries(seenAfter)) {
      window.on(change as 'show', () =>
        sendToPage(window.webContents, 'timer-window-seen', isSeen),
      );
    }
    for (const change of ['show', 'hide'] as const) {
      // TypeScript knows each event by itself only.
      window.on(change as 'show', () => context.trayHandler?.updateMenu());
    }
  }

  private async showWhereItWas(window: BrowserWindow): Promise<void> {
    const { dataManager, capabilities } = this.context;
    const settings = await dataManager.loadSettings().catch((error: unknown) => {
      this.log('ERROR', 'Error restoring window state', { error: String(error) });
      return null;
    });
    // It failed to load, and was let go of.
    if (this.window !== window) return;
    // The page makes a compact window small by itself.
    if (settings?.windowBounds && (capabilities.timerIsPrimary || !settings.compactMode)) {
      this.placeAsSaved(window, settings);
    }
    if (settings?.stayOnTop !== undefined) window.setAlwaysOnTop(settings.stayOnTop);
    window.show();
  }

  private placeAsSaved(window: BrowserWindow, settings: SettingsRecord): void {
    const placement = savedPlacement(settings, PLACEMENT_KEYS.timerWindow);
    if (placement) {
      const { bounds, displaySurvived, clamped } = placement;
      window.setBounds(bounds);
      this.log('INFO', 'Window placement restored', { bounds, displaySurvived, clamped });
    } else {
      const { windowBounds, windowDisplay: display } = settings;
      const data = { windowBounds, display };
      this.log('WARN', 'Saved window bounds unusable, keeping defaults', data);
    }
    if (settings.windowMaximized) window.maximize();
  }

  private log(level: 'INFO' | 'WARN' | 'ERROR', message: string, data: object): void {
    this.context.logger.log(level, 'TimerApp', message, data);
  }
}

/** The end of the last window would end the app. */
function endBesideOthers(window: BrowserWindow): void {
  whenOthersExist(window, () => {
    if (!window.isDestroyed()) window.destroy();
  });
}

function moveToPointer(window: BrowserWindow): void {
  const target = displayOfAnchor(null);
  if (target.id === displayOfAnchor(window).id) return;
  const { width, height } = window.getBounds();
  const { workArea } = target;
  window.setPosition(
    Math.round(workArea.x + (workArea.width - width) / 2),
    Math.round(workArea.y + (workArea.height - height) / 2),
  );
}
