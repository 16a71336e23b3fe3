import { View } from './view';
import { WebContents } from '../pages/web-contents';

const nowhere = { x: 0, y: 0, width: 0, height: 0 };

/** A page embedded in a window, as Electron's `WebContentsView`. */
export class WebContentsView extends View {
  readonly page: WebContents;
  #isShown = false;
  #place = nowhere;

  constructor(options: Electron.WebContentsViewConstructorOptions = {}) {
    super();
    this.page =
      (options.webContents as unknown as WebContents | undefined) ??
      new WebContents({ webPreferences: options.webPreferences });
    this.page.look.setShown(false);
    this.page.place = {
      focus: () => this.window?.bringPage(this.page),
      arrive: () => {
        if (this.#isShown) this.window?.focusPage(this.page);
      },
      ended: () => this.parent?.removeChildView(this),
    };
  }

  /** Undefined after the page's end, which Electron's type doesn't tell. */
  get webContents(): Electron.WebContents {
    return (this.page.isDestroyed() ? undefined : this.page.asElectron()) as Electron.WebContents;
  }

  override setBackgroundColor(color: string): void {
    super.setBackgroundColor(color);
    if (!this.page.isDestroyed()) this.page.look.setTransparent(isClear(color));
  }

  override get isOver(): boolean {
    return this.page.isDestroyed();
  }

  get isShown(): boolean {
    return this.#isShown;
  }

  placeInWindow(): Electron.Rectangle {
    return this.#place;
  }

  /** A page parked outside its window counts as hidden. */
  override layOut(frame: Electron.Rectangle, isShown: boolean): void {
    super.layOut(frame, isShown);
    if (this.page.isDestroyed()) return;
    const { width, height } = this.getBounds();
    if (width > 0 && height > 0) this.page.look.setSize({ width, height });
    this.#place = this.placeIn(frame);
    this.#isShown = isShown && this.getVisible() && overlaps(this.placeIn(nowhere), frame);
    this.page.look.setShown(this.#isShown);
  }
}

/** "#00000000" and its like, with the clearness first, as Electron writes colours. */
export const isClear = (color: string): boolean =>
  color === 'transparent' || /^#00[0-9a-f]{6}$/i.test(color);

function overlaps(inner: Electron.Rectangle, frame: Electron.Rectangle): boolean {
  return (
    inner.width > 0 &&
    inner.x + inner.width > 0 &&
    inner.y + inner.height > 0 &&
    inner.x < frame.width &&
    inner.y < frame.height
  );
}
