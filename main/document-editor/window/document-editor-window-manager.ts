import type { ArgsOf } from '@common/bridge/by-channel';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import { log } from '@main/shared/logger';
import { sendToPage } from '@main/shared/registration';
import { whenTypingRests } from '@main/shared/typing-rest';
import { reviveEndedPage } from '@main/shared/windows/ended-pages';
import { setOnTop } from '@main/shared/windows/in-sight';
import { loadLocalPage, localPagePreferences } from '@main/shared/windows/local-page';
import { fitMainDisplay } from '@main/shared/windows/placement';
import { bringToFront, comeBetween, forgetInterrupted, isAlive } from '@main/shared/windows/stand';
import { applyCloseAction, type CloseAction } from '@main/shared/windows/closing';
import { app, BrowserWindow } from 'electron';

interface DocumentEditorWindowOptions {
  isPrimary: () => boolean;
  closeActionFor: (window: BrowserWindow) => CloseAction;
  requestQuit: () => Promise<unknown>;
  getBackgroundColor: () => string;
  getWindowIconPath: () => string;
  prepareWindow: (window: BrowserWindow) => void;
  /** Each time that the window is shown or gets the focus. */
  onShown: () => void;
}

/** Windows lets no app take the front by itself; a window on top for a moment gets there. */
const RAISED_MS = 300;

/** The window that lists the files being edited. */
export class DocumentEditorWindowManager {
  window: BrowserWindow | null = null;

  constructor(private readonly options: DocumentEditorWindowOptions) {}

  async create({ show = true }: { show?: boolean } = {}): Promise<void> {
    if (this.isValid()) {
      if (show) this.show();
      return;
    }
    const { options } = this;
    const isMac = process.platform === 'darwin';
    const window = new BrowserWindow({
      ...fitMainDisplay({ width: 520, height: 600, minWidth: 420, minHeight: 360 }),
      title: 'Document Editor - Lumivane Desktop',
      icon: options.getWindowIconPath(),
      backgroundColor: options.getBackgroundColor(),
      show: false,
      ...(isMac
        ? { titleBarStyle: 'hidden', trafficLightPosition: { x: 12, y: 12 } }
        : { frame: false }),
      webPreferences: localPagePreferences(),
    });
    this.window = window;
    options.prepareWindow(window);
    window.on('page-title-updated', (event) => event.preventDefault());
    window.once('ready-to-show', () => {
      if (process.platform === 'win32') window.setIcon(options.getWindowIconPath());
      if (show) window.show();
    });
    window.on('close', (event) => {
      if (!options.isPrimary()) return;
      applyCloseAction(event, window, options.closeActionFor(window), options.requestQuit);
    });
    window.on('closed', () => {
      if (this.window === window) this.window = null;
    });
    window.on('show', options.onShown);
    window.on('focus', options.onShown);
    window.on('blur', () => forgetInterrupted(window));
    const load = (): Promise<void> => loadLocalPage(window, 'document-editor-window');
    reviveEndedPage(window.webContents, {
      note: (end) => log('ERROR', 'DocumentEditor', "The window's page ended", end),
      load: () => void load().catch(() => undefined),
    });
    await load();
  }

  isValid(): boolean {
    return isAlive(this.window);
  }

  /** In front, where the person has just clicked on something that it shows. */
  isFocused(): boolean {
    return isAlive(this.window) && this.window.isVisible() && this.window.isFocused();
  }

  show({ unasked = false } = {}): void {
    const { window } = this;
    if (unasked) {
      void this.showLater();
      return;
    }
    if (!isAlive(window)) {
      this.create().catch((error: unknown) => {
        if (app.mustQuit) return;
        log('ERROR', 'DocumentEditor', 'The window could not be opened', { error: String(error) });
      });
      return;
    }
    bringToFront(window);
    if (process.platform === 'darwin') app.focus({ steal: true });
    if (process.platform === 'win32') raise(window);
  }

  /** It comes by itself, and waits for a pause in the typing. */
  private async showLater(): Promise<void> {
    // A window that can't be made says so when it is to show.
    await this.create({ show: false }).catch(() => undefined);
    if (!(await whenTypingRests({ mayTakeFront: true }))) return;
    const { window } = this;
    if (isAlive(window) && !window.isFocused()) {
      // Whoever types on would press the button that was pressed last.
      void window.webContents.executeJavaScript('document.activeElement?.blur()').catch(() => {});
      comeBetween(window);
    }
    this.show();
  }

  send<Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void {
    if (isAlive(this.window)) sendToPage(this.window.webContents, channel, ...payload);
  }
}

function raise(window: BrowserWindow): void {
  window.setAlwaysOnTop(true);
  window.moveTop();
  setTimeout(() => {
    if (!window.isDestroyed()) setOnTop(window, false);
  }, RAISED_MS);
}
