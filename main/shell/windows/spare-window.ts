import { attendOthers, standAlone } from '@main/shared/windows/attendants';
import { loadLocalPage } from '@main/shared/windows/local-page';
import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { windowOptions, type WindowOptionsHost } from './window-options';
import { SMALL_WINDOWS } from './window-table';

/** The window that was just taken comes first. */
const REFILL_MS = 3000;

const FIRST_LOOK = SMALL_WINDOWS.quickLogTime;
const FIRST_PLACE = { place: { x: 0, y: 0, ...FIRST_LOOK.size }, stand: { alwaysOnTop: true } };

/**
 * A quick window that waits out of sight, its page loaded with what all pages share. Whoever takes it
 * has a window, a process and warm code at once, which is most of what an opening costs.
 */
export class SpareWindow {
  #window: BrowserWindow | null = null;
  #isLoaded = false;

  constructor(private readonly host: WindowOptionsHost) {}

  async prepare(): Promise<void> {
    if (this.#window || app.mustQuit) return;
    const window = new BrowserWindow(windowOptions(FIRST_LOOK, FIRST_PLACE, this.host));
    this.#window = window;
    const end = (): void => {
      if (this.#window === window) window.destroy();
    };
    attendOthers(window, end);
    window.once('closed', () => this.#forget(window));
    // The page's own event has to be over first.
    window.webContents.once('render-process-gone', () => setImmediate(end));
    try {
      await loadLocalPage(window, 'spare-window');
      this.#isLoaded = this.#window === window;
    } catch {
      // Windows open without it too.
      end();
    }
  }

  /** Hands the window over, as if it had been created with these options. */
  take(options: BrowserWindowConstructorOptions): BrowserWindow | null {
    setTimeout(() => void this.prepare(), REFILL_MS).unref();
    const window = this.#window;
    if (!window || !this.#isLoaded) return null;
    this.#forget(window);
    standAlone(window);
    dress(window, options);
    // A click on the mouse's back button would bring the empty page again.
    const { webContents: page } = window;
    page.once('did-navigate', () => page.navigationHistory.clear());
    return window;
  }

  #forget(window: BrowserWindow): void {
    if (this.#window !== window) return;
    this.#window = null;
    this.#isLoaded = false;
  }
}

/** Quick windows differ in this alone. */
function dress(
  window: BrowserWindow,
  {
    title = '',
    resizable = false,
    minWidth = 0,
    minHeight = 0,
    ...place
  }: BrowserWindowConstructorOptions,
): void {
  window.setTitle(title);
  if (resizable) {
    window.setResizable(true);
    window.setMinimumSize(minWidth, minHeight);
  }
  const { x, y, width, height } = place;
  window.setBounds({ x, y, width, height });
}
