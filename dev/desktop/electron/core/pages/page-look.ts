import { readSettings } from '../../../settings';
import { nativeTheme } from '../../system/native-theme';
import { post } from '../channel';
import type { PageChannel } from '../channel';

// Each page listens.
nativeTheme.setMaxListeners(0);

type BrowserWindowState = 'normal' | 'minimized';

/** How a page is shown: its size, zoom and colours, and whether it counts as visible and focused. */
export class PageLook {
  backgroundThrottling: boolean;
  zoomLevel = 0;
  focused = false;
  readonly #channel: PageChannel;
  readonly #endTheme: () => void;
  #browserWindow: Promise<number> | undefined;
  readonly #scaleFactor = readSettings(process.env).scaleFactor;
  /** The browser's own until the page has a place. */
  #size = { width: 0, height: 0 };
  #shown = true;
  #showsFocus = false;
  #isTransparent = false;
  #state: BrowserWindowState = 'normal';

  constructor(channel: PageChannel, options: { backgroundThrottling: boolean }) {
    this.#channel = channel;
    this.backgroundThrottling = options.backgroundThrottling;
    const showTheme = (): void => this.#showTheme();
    nativeTheme.on('updated', showTheme);
    this.#endTheme = () => nativeTheme.off('updated', showTheme);
    if (nativeTheme.shouldUseDarkColors) this.#showTheme();
  }

  get zoomFactor(): number {
    return 1.2 ** this.zoomLevel;
  }

  setZoomLevel(level: number): void {
    this.zoomLevel = level;
    this.#applySize();
  }

  setSize(size: { width: number; height: number }): void {
    if (size.width === this.#size.width && size.height === this.#size.height) return;
    this.#size = { width: Math.max(size.width, 1), height: Math.max(size.height, 1) };
    this.#applySize();
  }

  setTransparent(transparent: boolean): void {
    this.#isTransparent = transparent;
    post(this.#channel, 'Emulation.setDefaultBackgroundColorOverride', {
      ...(transparent && { color: { r: 0, g: 0, b: 0, a: 0 } }),
    });
  }

  /** Another client that leaves the page takes its colours with it. */
  restoreColors(): void {
    if (this.#isTransparent) this.setTransparent(true);
    this.#showTheme();
  }

  /** A page whose background work isn't throttled counts as visible even when nobody sees it. */
  setShown(shown: boolean): void {
    this.#shown = shown;
    this.#applyFocus();
    const state = shown || !this.backgroundThrottling ? 'normal' : 'minimized';
    if (state === this.#state) return;
    this.#state = state;
    void this.#setWindowState();
  }

  setBackgroundThrottling(throttled: boolean): void {
    this.backgroundThrottling = throttled;
    this.setShown(this.#shown);
  }

  setFocused(focused: boolean): void {
    if (focused === this.focused) return;
    this.focused = focused;
    this.#applyFocus();
  }

  end(): void {
    this.#endTheme();
  }

  /** The browser keeps a page that has the focus visible. */
  #applyFocus(): void {
    const enabled = this.focused && this.#shown;
    if (enabled === this.#showsFocus) return;
    this.#showsFocus = enabled;
    post(this.#channel, 'Emulation.setFocusEmulationEnabled', { enabled });
  }

  #applySize(): void {
    const { width, height } = this.#size;
    const zoom = this.zoomFactor;
    post(this.#channel, 'Emulation.setDeviceMetricsOverride', {
      width: Math.round(width / zoom),
      height: Math.round(height / zoom),
      deviceScaleFactor: zoom * this.#scaleFactor,
      mobile: false,
    });
  }

  async #setWindowState(): Promise<void> {
    const windowState = this.#state;
    this.#browserWindow ??= this.#channel
      .send<{ windowId: number }>('Browser.getWindowForTarget')
      .then(({ windowId }) => windowId);
    try {
      const windowId = await this.#browserWindow;
      // It may have changed back meanwhile.
      if (windowState === this.#state)
        await this.#channel.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
    } catch {
      this.#browserWindow = undefined;
    }
  }

  #showTheme(): void {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light';
    post(this.#channel, 'Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-color-scheme', value }],
    });
  }
}
