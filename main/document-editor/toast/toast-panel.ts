import type { UploadToastMessage } from '@common/document-editor/records';
import { UPLOAD_TOAST } from '@common/document-editor/upload-toast';
import { log } from '@main/shared/logger';
import { sendToPage } from '@main/shared/registration';
import { attendOthers } from '@main/shared/windows/attendants';
import { loadLocalPage, localPagePreferences } from '@main/shared/windows/local-page';
import { standAsNotice } from '@main/shared/windows/stand';
import { keepTransparentBackground } from '@main/shared/windows/transparent-windows';
import { BrowserWindow, screen, type Rectangle } from 'electron';

const { WIDTH, GUTTER, ROW_HEIGHT, ROW_GAP, MORE_HEIGHT, MARGIN, IDLE_DESTROY_MS } = UPLOAD_TOAST;

/** The window in the corner of the screen. It never takes the focus, and exists only when used. */
export class ToastPanel {
  #window: BrowserWindow | null = null;
  #isLoaded = false;
  #message: UploadToastMessage | null = null;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(
    private readonly prepareWindow: (window: BrowserWindow) => void,
    private readonly onAlone: () => void,
  ) {}

  show(message: UploadToastMessage): void {
    clearTimeout(this.#idleTimer);
    this.#message = message;
    this.#window ??= this.#create();
    this.#window.setBounds(boundsFor(message));
    if (this.#isLoaded) this.#send(this.#window, message);
  }

  hide(): void {
    this.#message = null;
    clearTimeout(this.#idleTimer);
    if (!this.#window) return;
    if (this.#window.isVisible()) this.#window.hide();
    this.#idleTimer = setTimeout(() => this.destroy(), IDLE_DESTROY_MS);
  }

  destroy(): void {
    clearTimeout(this.#idleTimer);
    this.#message = null;
    const window = this.#window;
    this.#forget();
    window?.destroy();
  }

  #send(window: BrowserWindow, message: UploadToastMessage): void {
    sendToPage(window.webContents, 'document-editor:upload-toast', message);
    if (!window.isVisible()) window.showInactive();
  }

  #forget(): void {
    this.#window = null;
    this.#isLoaded = false;
  }

  #create(): BrowserWindow {
    const isMac = process.platform === 'darwin';
    const window = new BrowserWindow({
      width: WIDTH,
      height: heightOf(1),
      title: 'Document Editor upload',
      show: false,
      frame: false,
      transparent: true,
      backgroundColor: '#00000000',
      hasShadow: false,
      resizable: false,
      movable: false,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      focusable: false,
      skipTaskbar: true,
      ...(isMac && { type: 'panel' }),
      // Its countdown goes on while other windows cover it.
      webPreferences: { ...localPagePreferences(), backgroundThrottling: false },
    });
    keepTransparentBackground(window);
    standAsNotice(window);
    attendOthers(window, this.onAlone);
    if (isMac) {
      // A panel needs no change of the whole app's kind, which would take its icon off the dock.
      const options = { visibleOnFullScreen: true, skipTransformProcessType: true };
      window.setVisibleOnAllWorkspaces(true, options);
    }
    this.prepareWindow(window);
    window.on('page-title-updated', (event) => event.preventDefault());
    window.on('closed', () => {
      if (this.#window === window) this.#forget();
    });
    // The next message opens a new one.
    window.webContents.on('render-process-gone', () => window.destroy());
    void this.#load(window);
    return window;
  }

  async #load(window: BrowserWindow): Promise<void> {
    try {
      await loadLocalPage(window, 'upload-toast');
    } catch (error) {
      if (window.isDestroyed()) return;
      log('WARN', 'DocumentEditor', 'The upload panel could not be shown', {
        error: String(error),
      });
      window.destroy();
      return;
    }
    if (this.#window !== window) return;
    this.#isLoaded = true;
    if (this.#message) this.show(this.#message);
  }
}

const heightOf = (rows: number): number => 2 * GUTTER + rows * ROW_HEIGHT + (rows - 1) * ROW_GAP;

/** In the corner where the system shows its own notices, on the screen that the person looks at. */
function boundsFor({ rows, more }: UploadToastMessage): Rectangle {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const height = heightOf(rows.length) + (more > 0 ? MORE_HEIGHT : 0);
  const top =
    process.platform === 'darwin'
      ? workArea.y + MARGIN
      : workArea.y + workArea.height - height - MARGIN;
  return {
    x: Math.round(workArea.x + workArea.width - WIDTH - MARGIN),
    y: Math.round(top),
    width: WIDTH,
    height,
  };
}
