import { announceChange } from '../../../controls';
import { app } from '../app/app';
import { requireReady } from '../app/readiness';
import { markDestroyed } from '../destroyed';
import { refusableEvent } from '../events';
import { View } from './view';
import { WebContents } from '../pages/web-contents';
import type { PageOptions } from '../pages/web-contents';
import { isClear, WebContentsView } from './web-contents-view';
import { isWayland } from './wayland';
import { WindowFrame } from './window-frame';
import {
  addToStack,
  focusedWindow,
  focusWindow,
  passFocusOn,
  raiseWindow,
  removeFromStack,
  windowsByAge,
} from './window-stack';

let lastId = 0;

/** What the frame and the taskbar show of a window, beside its place. */
export interface WindowDress {
  title: string;
  backgroundColor: string;
  skipTaskbar: boolean;
  progress: number;
  flashing: boolean;
  overlay: string;
  frame: boolean;
  transparent: boolean;
}

/** A window with a page, as Electron's `BrowserWindow`. */
export class BrowserWindow extends WindowFrame {
  readonly id = ++lastId;
  readonly page: WebContents;
  readonly contentView = new View();
  readonly dress: WindowDress;
  readonly isModalWindow: boolean;
  #parent: BrowserWindow | null;
  #isShown = false;
  #wasShown = false;
  #isDestroyed = false;
  #isClosing = false;
  #isAlwaysOnTop: boolean;
  #isEnabled = true;
  #focusedPage: WebContents;

  constructor(
    options: Electron.BrowserWindowConstructorOptions = {},
    popUp?: PageOptions['popUp'],
  ) {
    requireReady('Cannot create BrowserWindow before app is ready');
    super(options);
    const { transparent = false, backgroundColor = '#FFFFFF' } = options;
    this.#parent = (options.parent as unknown as BrowserWindow | undefined) ?? null;
    this.isModalWindow = options.modal ?? false;
    this.#isAlwaysOnTop = options.alwaysOnTop ?? false;
    this.dress = {
      title: options.title ?? app.name,
      backgroundColor,
      skipTaskbar: options.skipTaskbar ?? false,
      progress: -1,
      flashing: false,
      overlay: '',
      frame: options.frame ?? true,
      transparent,
    };
    this.page = new WebContents({ webPreferences: options.webPreferences, popUp });
    this.#focusedPage = this.page;
    this.page.place = {
      focus: () => this.bringPage(this.page),
      arrive: () => this.focusPage(this.page),
      ended: () => this.#ended(),
    };
    if (transparent || isClear(backgroundColor)) this.page.look.setTransparent(true);
    this.contentView.owner = this;
    this.#followPage();
    addToStack(this);
    this.layOut();
    if (options.fullscreen) this.setFullScreen(true);
    app.emit('browser-window-created', {}, this);
    if (options.show ?? true) this.show();
    announceChange({ topic: 'windows' });
  }

  static getAllWindows = (): BrowserWindow[] => windowsByAge();
  static getFocusedWindow = (): BrowserWindow | null => focusedWindow();
  static fromId = (id: number): BrowserWindow | null =>
    windowsByAge().find((window) => window.id === id) ?? null;

  /** An embedded page has a window only while its view is attached. */
  static fromWebContents(page: Electron.WebContents): BrowserWindow | null {
    if (page.isDestroyed()) throw new TypeError('Object has been destroyed');
    const wanted = page as unknown as WebContents;
    return windowsByAge().find((window) => window.pages().includes(wanted)) ?? null;
  }

  get webContents(): Electron.WebContents {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    return this.page.asElectron();
  }

  /** The window's own page, then the embedded ones, the lowest first. */
  pages(): WebContents[] {
    return [this.page, ...this.embeddedViews().map((view) => view.page)];
  }

  embeddedViews(): WebContentsView[] {
    return this.contentView.subtree().filter((view) => view instanceof WebContentsView);
  }

  loadURL(url: string, options?: Electron.LoadURLOptions): Promise<void> {
    return this.page.loadURL(url, options);
  }

  loadFile(file: string, options?: Electron.LoadFileOptions): Promise<void> {
    return this.page.loadFile(file, options);
  }

  reload(): void {
    this.page.reload();
  }

  // Showing

  /** Only Linux calls a minimised window visible. */
  isVisible(): boolean {
    return this.#isShown && (process.platform === 'linux' || !this.isMinimized());
  }
  isDestroyed(): boolean {
    return this.#isDestroyed;
  }
  isFocused(): boolean {
    return focusedWindow() === this;
  }
  canTakeFocus(): boolean {
    return this.#isShown && !this.isMinimized() && this.isFocusable();
  }

  show(): void {
    const sheet = this.#sheetBefore();
    if (sheet) return this.#showAfter(sheet);
    this.#appear();
    this.focus();
  }

  /** On macOS a modal child hangs on its parent, which carries one at a time. */
  #sheetBefore(): BrowserWindow | undefined {
    const isNewSheet = process.platform === 'darwin' && this.isModalWindow && !this.#isShown;
    return isNewSheet && this.#parent ? this.#parent.#openModal() : undefined;
  }

  #showAfter(sheet: BrowserWindow): void {
    const appear = (): void => {
      sheet.off('hide', appear);
      sheet.off('closed', appear);
      if (!this.#isDestroyed) this.show();
    };
    sheet.on('hide', appear);
    sheet.on('closed', appear);
  }

  showInactive(): void {
    if (!this.isModalWindow) this.#appear();
  }

  #appear(): void {
    if (this.isMinimized()) this.restore();
    raiseWindow(this);
    // Windows and Linux tell it again of a window that is there already.
    if (this.#isShown && process.platform === 'darwin') return;
    this.#isShown = this.#wasShown = true;
    this.layOut();
    this.emit('show');
  }

  hide(): void {
    this.#isShown = false;
    passFocusOn(this);
    this.layOut();
    this.emit('hide');
  }

  /** A modal child keeps the keyboard from its parent. */
  focus(): void {
    if (!this.canTakeFocus()) return;
    raiseWindow(this);
    const modal = this.#openModal();
    if (modal) modal.focus();
    else focusWindow(this);
  }

  blur(): void {
    passFocusOn(this);
  }

  moveTop(): void {
    if (!isWayland()) raiseWindow(this);
  }

  /** The app focuses a page, which brings its window to the front everywhere but on Windows. */
  bringPage(page: WebContents): void {
    if (process.platform !== 'win32') this.focus();
    this.focusPage(page);
  }

  focusPage(page: WebContents): void {
    const before = this.#focusedPage;
    this.#focusedPage = page;
    if (!this.isFocused()) return;
    if (before !== page && !before.isDestroyed()) before.setFocused(false);
    page.setFocused(true);
  }

  /** The page that has the keyboard while the window has it. */
  get focusedPage(): WebContents {
    return this.#focusedPage.isDestroyed() ? this.page : this.#focusedPage;
  }

  focusChanged(isFocused: boolean): void {
    if (isFocused) this.dress.flashing = false;
    // Only macOS gives the keyboard back to the embedded page that had it.
    if (isFocused && process.platform !== 'darwin') this.#focusedPage = this.page;
    if (!this.focusedPage.isDestroyed()) this.focusedPage.setFocused(isFocused);
    this.emit(isFocused ? 'focus' : 'blur');
    app.emit(isFocused ? 'browser-window-focus' : 'browser-window-blur', {}, this);
    app.setActive(focusedWindow() !== null);
  }

  wentAway(): void {
    passFocusOn(this);
    this.layOut();
  }

  cameBack(): void {
    this.layOut();
    this.focus();
  }

  layOut(): void {
    // The frame's constructor comes first.
    if (!this.contentView || this.page.isDestroyed()) return;
    const { width, height } = this.getContentBounds();
    const frame = { x: 0, y: 0, width, height };
    const isShown = this.#isShown && !this.isMinimized();
    this.page.look.setSize(frame);
    // A page counts as visible until its window was shown for the first time.
    if (this.#wasShown) this.page.look.setShown(isShown);
    for (const view of this.contentView.children) view.layOut(frame, isShown);
    // A page that was taken out of the window can't keep its keyboard.
    if (!this.pages().includes(this.#focusedPage)) this.focusPage(this.page);
    announceChange({ topic: 'windows' });
  }

  // Family

  isModal(): boolean {
    return this.isModalWindow;
  }
  getParentWindow(): BrowserWindow | null {
    return this.#parent;
  }
  getChildWindows(): BrowserWindow[] {
    return windowsByAge().filter((window) => window.getParentWindow() === this);
  }

  #openModal(): BrowserWindow | undefined {
    return this.getChildWindows().find((child) => child.isModal() && child.isVisible());
  }

  setParentWindow(parent: BrowserWindow | null): void {
    this.#parent = parent;
  }

  // Look

  isAlwaysOnTop(): boolean {
    return this.#isAlwaysOnTop;
  }

  setAlwaysOnTop(isAlwaysOnTop: boolean, _level?: string, _relativeLevel?: number): void {
    if (isAlwaysOnTop === this.#isAlwaysOnTop) return;
    this.#isAlwaysOnTop = isAlwaysOnTop;
    // It lies above its new neighbours.
    this.moveTop();
    this.emit('always-on-top-changed', {}, isAlwaysOnTop);
    announceChange({ topic: 'windows' });
  }

  /** A modal child that is open keeps everything from its parent. */
  isEnabled(): boolean {
    return this.#isEnabled && !this.#openModal();
  }

  setEnabled(enabled: boolean): void {
    this.#isEnabled = enabled;
  }

  getTitle(): string {
    return this.dress.title;
  }
  getBackgroundColor(): string {
    const { backgroundColor } = this.dress;
    return /^#[0-9a-f]{6}$/i.test(backgroundColor)
      ? backgroundColor.toUpperCase()
      : backgroundColor;
  }

  setTitle(title: string): void {
    this.#wear({ title });
  }

  setBackgroundColor(backgroundColor: string): void {
    this.#wear({ backgroundColor });
    this.page.look.setTransparent(this.dress.transparent || isClear(backgroundColor));
  }

  setSkipTaskbar(skipTaskbar: boolean): void {
    this.#wear({ skipTaskbar });
  }

  setProgressBar(progress: number, _options?: Electron.ProgressBarOptions): void {
    this.#wear({ progress });
  }

  flashFrame(flashing: boolean): void {
    this.#wear({ flashing });
  }

  setOverlayIcon(_overlay: Electron.NativeImage | null, description: string): void {
    this.#wear({ overlay: description });
  }

  setIcon(_icon: Electron.NativeImage | string): void {}
  setMenu(_menu: Electron.Menu | null): void {}
  removeMenu(): void {}
  setMenuBarVisibility(_visible: boolean): void {}
  setAutoHideMenuBar(_hide: boolean): void {}
  setHasShadow(_hasShadow: boolean): void {}
  setWindowButtonVisibility(_visible: boolean): void {}
  setWindowButtonPosition(_position: Electron.Point | null): void {}
  setVisibleOnAllWorkspaces(_visible: boolean, _options?: object): void {}
  setContentProtection(_enable: boolean): void {}

  // End

  close(): void {
    this.requestClose();
  }

  /** False when the app keeps the window. */
  requestClose(): boolean {
    if (this.#isDestroyed || this.#isClosing) return true;
    const event = refusableEvent({});
    this.emit('close', event);
    if (event.defaultPrevented) return false;
    if (this.#isDestroyed) return true;
    this.#isClosing = true;
    this.page.askToEnd();
    return true;
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.page.destroyNow();
    this.#ended();
  }

  #wear(change: Partial<WindowDress>): void {
    Object.assign(this.dress, change);
    announceChange({ topic: 'windows' });
  }

  #followPage(): void {
    const { page } = this;
    // Each page that the window loads tells anew, also when the window is there already.
    page.on('first-paint', () => {
      // The page outlasts its window for a moment.
      if (!this.#isDestroyed) this.emit('ready-to-show');
    });
    page.on('page-title-updated', (event: { defaultPrevented: boolean }, title: string) => {
      this.emit('page-title-updated', event, title, true);
      if (!event.defaultPrevented && !this.#isDestroyed) this.setTitle(title);
    });
    page.on('will-prevent-unload', (event: { defaultPrevented: boolean }) => {
      if (event.defaultPrevented || !this.#isClosing) return;
      this.#isClosing = false;
      app.windowStays();
    });
    page.on('unresponsive', () => this.emit('unresponsive'));
    page.on('responsive', () => this.emit('responsive'));
  }

  #ended(): void {
    if (this.#isDestroyed) return;
    for (const child of this.getChildWindows()) child.destroy();
    this.#isDestroyed = true;
    // It may outlast the window for a moment.
    this.page.place = undefined;
    // Embedded pages outlive their window.
    this.contentView.owner = undefined;
    const parent = this.isModalWindow ? this.#parent : null;
    // Windows activates no parent that is blocked, but another program.
    if (process.platform === 'win32' && parent && this.#isShown && this.isFocused()) {
      focusWindow(null);
    }
    this.#isShown = false;
    removeFromStack(this);
    // Only macOS leaves the keyboard to another window of the app.
    if (process.platform !== 'darwin' && focusedWindow()) parent?.focus();
    markDestroyed(this);
    this.emit('closed');
    app.windowClosed();
  }
}
