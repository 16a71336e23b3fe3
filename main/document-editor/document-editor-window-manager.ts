import type { ArgsOf } from '@common/bridge/by-channel';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import { sendToPage } from '@main/shared/registration';
import type { CloseAction } from '@main/shell/contexts';
import { applyCloseAction } from '@main/shell/lifecycle/window-closing';
import { loadLocalPage, localPagePreferences } from '@main/shared/windows/local-page';
import { app, BrowserWindow } from 'electron';

interface DocumentEditorWindowOptions {
  isPrimary: () => boolean;
  closeActionFor: (window: BrowserWindow) => CloseAction;
  getBackgroundColor: () => string;
  getWindowIconPath: () => string;
  prepareWindow: (window: BrowserWindow) => void;
  onShown: () => void;
}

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
      width: 520,
      height: 600,
      minWidth: 420,
      minHeight: 360,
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
    if (show) window.once('ready-to-show', () => window.show());
    window.on('close', (event) => {
      if (options.isPrimary()) applyCloseAction(event, window, options.closeActionFor(window));
    });
    window.on('closed', () => {
      if (this.window === window) this.window = null;
    });
    window.on('show', options.onShown);
    window.on('focus', options.onShown);
    await loadLocalPage(window, 'document-editor-window');
  }

  isValid(): boolean {
    return this.window !== null && !this.window.isDestroyed();
  }

  show(): void {
    const { window } = this;
    if (!window || !this.isValid()) {
      void this.create().catch(() => undefined);
      return;
    }
    if (window.isMinimized()) window.restore();
    window.show();
    window.focus();
    if (process.platform === 'darwin') app.focus({ steal: true });
  }

  send<Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void {
    if (this.isValid()) sendToPage(this.window?.webContents, channel, ...payload);
  }
}
