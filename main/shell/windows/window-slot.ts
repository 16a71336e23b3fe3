import { app, BrowserWindow, type WebContents } from 'electron';
import { log } from '@main/shared/logger';
import { attachEditMenu } from '@main/shared/windows/edit-menu';
import { loadLocalPage } from '@main/shared/windows/local-page';
import { linkItems } from '@main/shared/windows/outside-links';
import { endWindow } from '@main/shared/windows/stand';
import type { SmallWindowsHost } from './small-windows';
import type { SpareWindow } from './spare-window';
import { windowOptions, type WindowPlace } from './window-options';
import type { WindowLook } from './window-table';

interface Opening<HandOver> extends WindowPlace {
  /** Kept for the page until the window closes. */
  handOver: HandOver;
  query?: Record<string, string>;
  show?: (window: BrowserWindow) => void;
}

interface Occupant<HandOver> {
  window: BrowserWindow;
  handOver: HandOver;
}

/**
 * A window that never says that it is ready must not cost the person the press of a shortcut. It counts from
 * when the page is loaded: on a busy computer the window would take the keys before anything is there for them.
 */
const LONGEST_WAIT_MS = 1000;

function whenReady(window: BrowserWindow, appear: () => void): void {
  const { webContents: page } = window;
  let limit: ReturnType<typeof setTimeout> | undefined;
  const beginLimit = (): void => void (limit = setTimeout(begin, LONGEST_WAIT_MS));
  const end = (): void => {
    clearTimeout(limit);
    page.off('did-finish-load', beginLimit);
    window.off('ready-to-show', begin);
    window.off('closed', end);
  };
  const begin = (): void => {
    end();
    appear();
  };
  page.once('did-finish-load', beginLimit);
  window.once('ready-to-show', begin);
  window.once('closed', end);
}

/** The place of one small window: empty, or open with what its page was handed. */
export class WindowSlot<HandOver = null> {
  #open: Occupant<HandOver> | null = null;

  constructor(
    readonly look: WindowLook,
    private readonly host: SmallWindowsHost,
    private readonly spare?: SpareWindow,
  ) {}

  get window(): BrowserWindow | null {
    return this.#open?.window ?? null;
  }

  get handOver(): HandOver | null {
    return this.#open?.handOver ?? null;
  }

  isPage(page: WebContents): boolean {
    return this.window?.webContents === page;
  }

  /** Opens the window, in the place of an open one. */
  open(opening: Opening<HandOver>): BrowserWindow {
    this.close();
    const { show = (shown) => shown.show(), handOver } = opening;
    const options = windowOptions(this.look, opening, this.host);
    const spare = this.spare?.take(options);
    const window = spare ?? new BrowserWindow(options);
    this.#open = { window, handOver };
    this.#followEnd(this.#open);
    if (spare) this.#reopenIfDead(spare, opening);
    // What a spare window showed before doesn't count.
    window.webContents.once('did-navigate', () =>
      whenReady(window, () => {
        if (this.host.platformString === 'win32') window.setIcon(this.host.getWindowIconPath());
        this.#note('ready to show');
        show(window);
      }),
    );
    this.host.setupWindowCSP(window);
    const { menu, page } = this.look;
    const name = page.replace(/-window$/, '');
    if (menu !== 'none') attachEditMenu(window, menu && ((params) => linkItems(params, name)));
    void this.#load(window, opening.query);
    return window;
  }

  close(): void {
    this.window?.close();
  }

  /** Runs an opener: a window that can't be opened leaves a record, and the app goes on. */
  attempt(show: () => void): void {
    try {
      show();
    } catch (error) {
      this.#noteFailure(error);
    }
  }

  /** A page can end unnoticed while it waits, which must not cost the person this opening. */
  #reopenIfDead(spare: BrowserWindow, opening: Opening<HandOver>): void {
    let isAwaited = true;
    const settle = (): void => void (isAwaited = false);
    spare.once('show', settle);
    spare.once('close', settle);
    spare.once('closed', () =>
      setImmediate(() => {
        if (isAwaited && !this.window && !app.mustQuit) this.open(opening);
      }),
    );
  }

  async #load(window: BrowserWindow, query?: Record<string, string>): Promise<void> {
    try {
      await loadLocalPage(window, this.look.page, query);
    } catch (error) {
      // Closed before it was there.
      if (window.isDestroyed() || this.window !== window) return;
      this.#noteFailure(error);
      window.destroy();
    }
  }

  #followEnd(occupant: Occupant<HandOver>): void {
    const { window } = occupant;
    const { webContents: page } = window;
    let isLeaving = false;
    let isHanging = false;
    const release = (): void => {
      if (this.window === window) this.#open = null;
    };
    const end = (): void => endWindow(window);
    /** A page that hangs can't agree to its end. */
    const endWhenStuck = (): void => {
      if (isLeaving && isHanging) end();
    };

    window.on('close', () => {
      isLeaving = true;
      // It takes a moment to go: what is asked of it meanwhile is for the next one.
      release();
      endWhenStuck();
    });
    window.on('closed', () => {
      release();
      this.#note('closed');
    });
    page.on('will-prevent-unload', () => {
      // The page holds on to what was typed in it, so it keeps its place.
      isLeaving = false;
      const successor = this.window;
      this.#open = occupant;
      if (successor !== window) successor?.destroy();
    });
    page.on('unresponsive', () => {
      isHanging = true;
      endWhenStuck();
    });
    page.on('responsive', () => (isHanging = false));
    page.on('render-process-gone', (_event, { reason }) => {
      this.#noteFailure(`The page ended: ${reason}`);
      // An empty panel would stay on top of everything. The page's own event has to be over first.
      setImmediate(end);
    });
  }

  #note(what: string): void {
    const { component, logName } = this.look;
    if (logName) log('INFO', component, `${logName} ${what}`);
  }

  #noteFailure(error: unknown): void {
    log('ERROR', this.look.component, this.look.failure, { error: String(error) });
  }
}
