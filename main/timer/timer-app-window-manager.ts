import type { PageSettings } from '@common/settings/records';
import type { DataManager } from '@main/data/data-manager';
import { sendToPage } from '@main/shared/registration';
import { settingsOf } from '@main/shared/settings';
import { appTitle } from '@main/shared/build-identity';
import { whenTypingRests } from '@main/shared/typing-rest';
import { applyCloseAction } from '@main/shared/windows/closing';
import { whenOthersExist } from '@main/shared/windows/attendants';
import {
  keepPlacement,
  PLACEMENT_KEYS,
  savedPlacement,
} from '@main/shared/windows/saved-placement';
import { reviveEndedPage } from '@main/shared/windows/ended-pages';
import { loadLocalPage, localPagePreferences } from '@main/shared/windows/local-page';
import { displayOfAnchor, fitMainDisplay, placeBeside } from '@main/shared/windows/placement';
import { WINDOW_DIMENSIONS } from '@main/shared/windows/dimensions';
import { raiseBeside } from '@main/shared/windows/in-sight';
import { isInSight } from '@main/shared/windows/stand';
import type { MainWindowContext } from '@main/shared/windows/main-window-context';
import { BrowserWindow } from 'electron';
import { CoveringWindow } from './covering-window';

/** The app as the Timer window needs it. */
export interface TimerWindowContext extends MainWindowContext {
  readonly dataManager: Pick<DataManager, 'loadSettings' | 'saveSettings'>;
  readonly trayHandler: { updateMenu(): void } | null;
}

interface ShowOptions {
  /** To the display under the pointer. */
  moveToActiveMonitor?: boolean;
  /** It comes by itself, because something else was pressed that needs it. */
  unasked?: boolean;
  stealFocus?: boolean;
}

/** The tabbed window hands the keyboard on to a page, which brings it to the front once more. */
const HANDED_ON_MS = 100;

/** The Timer window: hidden rather than closed, and opened again where it was left. */
export class TimerAppWindowManager {
  window: BrowserWindow | null = null;
  private covering: CoveringWindow | null = null;

  constructor(private readonly context: TimerWindowContext) {}

  async create(options: ShowOptions = {}): Promise<void> {
    if (this.isValid()) {
      this.show();
      return;
    }
    const { context } = this;
    const isMac = context.platformString === 'darwin';
    const window = new BrowserWindow({
      ...fitMainDisplay(WINDOW_DIMENSIONS.MAIN),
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
    this.follow(window, options);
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

  show({
    moveToActiveMonitor = false,
    unasked = false,
    stealFocus = !unasked,
  }: ShowOptions = {}): void {
    const { window } = this;
    if (!window || !this.isValid()) return;
    const { capabilities, platformString } = this.context;
    // Closing took it out.
    if (capabilities.timerIsPrimary && platformString !== 'darwin') window.setSkipTaskbar(false);
    if (window.isMinimized()) {
      const holder = BrowserWindow.getFocusedWindow();
      window.restore();
      if (!stealFocus) returnKeyboard(window, holder, { unasked });
    }
    if (moveToActiveMonitor) moveToPointer(window);
    if (!stealFocus) {
      window.showInactive();
      raiseBeside(window, { unasked });
      this.covering?.leave();
      return;
    }
    window.show();
    window.focus();
  }

  focus(): void {
    if (this.isValid()) this.window?.focus();
  }

  /** It may be open and lie behind another window of the app. */
  isSeen(): boolean {
    return isInSight(this.window) && !this.covering?.isThere();
  }

  toggle(options?: ShowOptions): void {
    if (!this.isValid()) {
      this.create().catch((error: unknown) => {
        this.log('ERROR', 'The Timer window could not be opened', { error: String(error) });
      });
    } else if (this.isSeen()) this.window?.hide();
    else this.show(options);
  }

  private follow(window: BrowserWindow, options: ShowOptions): void {
    const { context } = this;
    this.covering = new CoveringWindow(window);
    const savePlacement = keepPlacement(window, PLACEMENT_KEYS.timerWindow, context.dataManager);
    window.on('page-title-updated', (event) => event.preventDefault());
    let isOpen = false;
    const open = (): void => {
      if (!isOpen) void this.showWhereItWas(window, options);
      isOpen = true;
    };
    window.once('ready-to-show', open);
    // A second press shows it before its page is there.
    window.once('show', open);
    window.on('close', (event) => {
      void savePlacement();
      applyCloseAction(event, window, context.closeActionFor(window), context.requestUserQuit);
    });
    window.on('closed', () => {
      if (this.window === window) this.window = null;
    });
    window.on('maximize', () => sendToPage(window.webContents, 'window-maximized'));
    window.on('unmaximize', () => sendToPage(window.webContents, 'window-unmaximized'));
    const { webContents: page } = window;
    const seenAfter = { show: true, restore: true, hide: false, minimize: false };
    for (const [change, isSeen] of Object.entries(seenAfter)) {
      // TypeScript knows each event by itself only.
      window.on(change as 'show', () => {
        sendToPage(page, 'timer-window-seen', isSeen);
        // It offers to hide the window or to show it.
        context.trayHandler?.updateMenu();
      });
    }
    // It may load anew while nobody sees it.
    page.on('did-finish-load', () => sendToPage(page, 'timer-window-seen', isInSight(window)));
    reviveEndedPage(page, {
      note: (end) => this.log('ERROR', 'The page of the Timer window ended', end),
      load: () => {
        loadLocalPage(window, 'index').catch((error: unknown) => {
          this.log('ERROR', 'The Timer window could not be loaded again', { error: String(error) });
        });
      },
    });
  }

  private async showWhereItWas(window: BrowserWindow, options: ShowOptions): Promise<void> {
    const { dataManager, capabilities } = this.context;
    const stored = await dataManager.loadSettings().catch((error: unknown) => {
      this.log('ERROR', 'Error restoring window state', { error: String(error) });
      return null;
    });
    const settings = settingsOf(stored);
    const { unasked = false, stealFocus = !unasked } = options;
    if (unasked && !(await whenTypingRests({ mayTakeFront: true }))) return;
    // It failed to load, and was let go of.
    if (this.window !== window) return;
    const holder = BrowserWindow.getFocusedWindow();
    // The page makes a compact window small by itself.
    if (settings.windowBounds && (capabilities.timerIsPrimary || !settings.compactMode)) {
      this.placeAsSaved(window, settings);
    }
    window.setAlwaysOnTop(settings.stayOnTop);
    if (!stealFocus) returnKeyboard(window, holder, { unasked });
    this.show(options);
  }

  private placeAsSaved(window: BrowserWindow, settings: PageSettings): void {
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

/** To restore or to maximise a window gives it the keyboard, also where it is only to be seen. */
function returnKeyboard(
  window: BrowserWindow,
  holder: BrowserWindow | null,
  coming: { unasked: boolean },
): void {
  holder?.focus();
  setTimeout(() => {
    if (isInSight(window) && !window.isFocused()) raiseBeside(window, coming);
  }, HANDED_ON_MS);
}

function moveToPointer(window: BrowserWindow): void {
  if (displayOfAnchor(null).id === displayOfAnchor(window).id) return;
  window.setBounds(placeBeside(null, window.getBounds()));
}
