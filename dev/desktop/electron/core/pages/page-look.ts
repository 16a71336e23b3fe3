import { readSettings } from '../../../settings';
import { nativeTheme } from '../../system/native-theme';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import { PaintingUnseen } from './painting-unseen';

// Each page listens.
nativeTheme.setMaxListeners(0);

type Visibility = 'visible' | 'hidden' | 'painting unseen';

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
  #visibility: Visibility = 'visible';
  readonly #unseen: PaintingUnseen;

  constructor(channel: PageChannel, options: { backgroundThrottling: boolean }) {
    this.#channel = channel;
    this.#unseen = new PaintingUnseen(channel);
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

  /** A page whose background work isn't throttled stays visible when its place goes out of sight. */
  setShown(shown: boolean): void {
    this.#shown = shown;
    this.#applyFocus();
    this.#setVisibility(shown || (this.#visibility === 'visible' && !this.backgroundThrottling));
  }

  /** Switching it off makes no hidden page visible, but lets it go on with its work. */
  setBackgroundThrottling(throttled: boolean): void {
    this.backgroundThrottling = throttled;
    this.#setVisibility(this.#shown || (this.#visibility === 'visible' && !throttled));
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

  #setVisibility(isVisible: boolean): void {
    const hidden = this.backgroundThrottling ? 'hidden' : 'painting unseen';
    const visibility = isVisible ? 'visible' : hidden;
    if (visibility === this.#visibility) return;
    this.#visibility = visibility;
    void this.#applyVisibility(visibility);
  }

  async #applyVisibility(visibility: Visibility): Promise<void> {
    if (visibility === 'painting unseen') await this.#unseen.begin();
    await this.#setWindowState(visibility);
    if (visibility === this.#visibility && visibility !== 'painting unseen')
      await this.#unseen.end(visibility === 'visible');
  }

  async #setWindowState(visibility: Visibility): Promise<void> {
    const windowState = visibility === 'hidden' ? 'minimized' : 'normal';
    this.#browserWindow ??= this.#channel
      .send<{ windowId: number }>('Browser.getWindowForTarget')
      .then(({ windowId }) => windowId);
    try {
      const windowId = await this.#browserWindow;
      // It may have changed back meanwhile.
      if (visibility === this.#visibility)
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
