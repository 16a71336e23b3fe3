import { EventEmitter } from 'node:events';
import { announceChange } from '../../../controls';
import { screen } from '../../system/screen';
import { isWayland } from './wayland';
import { isWhole, requireWholeNumbers } from './whole-numbers';

type Options = Electron.BrowserWindowConstructorOptions;
type Size = { width: number; height: number };

const toldBounds = (bounds: Electron.Rectangle): Electron.Rectangle => ({
  ...bounds,
  ...(isWayland() && { x: 0, y: 0 }),
});

/** Windows counts in the display's own pixels: a size is rounded up on the way there, and on the way back. */
function throughPixels(bounds: Electron.Rectangle): Electron.Rectangle {
  if (process.platform !== 'win32') return bounds;
  const { scaleFactor } = screen.getDisplayMatching(bounds);
  const rounded = (side: number) => Math.ceil(Math.ceil(side * scaleFactor) / scaleFactor);
  return { ...bounds, width: rounded(bounds.width), height: rounded(bounds.height) };
}

const unlimited = { width: Infinity, height: Infinity };

/** Numbers that aren't whole count as missing. */
function firstBounds(options: Options): Electron.Rectangle {
  const wanted = (name: 'x' | 'y' | 'width' | 'height', otherwise: number): number => {
    const value = options[name];
    return isWhole(value) ? value : otherwise;
  };
  const { workArea } = screen.getPrimaryDisplay();
  const [width, height] = [wanted('width', 800), wanted('height', 600)];
  return {
    x: wanted('x', Math.round(workArea.x + (workArea.width - width) / 2)),
    y: wanted('y', Math.round(workArea.y + (workArea.height - height) / 2)),
    width,
    height,
  };
}

/** Where a window stands, how large it is and what its frame allows. */
export abstract class WindowFrame extends EventEmitter {
  #bounds: Electron.Rectangle;
  #normalBounds: Electron.Rectangle;
  #minimum: Size;
  #maximum: Size;
  #isMaximized = false;
  #isMinimized = false;
  #isFullScreen = false;
  #flags: Record<
    | 'resizable'
    | 'movable'
    | 'minimizable'
    | 'maximizable'
    | 'closable'
    | 'fullScreenable'
    | 'focusable',
    boolean
  >;

  constructor(options: Options) {
    super();
    this.#minimum = { width: options.minWidth ?? 0, height: options.minHeight ?? 0 };
    this.#maximum = {
      width: options.maxWidth ?? Infinity,
      height: options.maxHeight ?? Infinity,
    };
    this.#bounds = this.#limited(firstBounds(options));
    this.#normalBounds = this.#bounds;
    this.#flags = {
      resizable: options.resizable ?? true,
      movable: options.movable ?? true,
      minimizable: options.minimizable ?? true,
      maximizable: options.maximizable ?? true,
      closable: options.closable ?? true,
      fullScreenable: options.fullscreenable ?? true,
      focusable: options.focusable ?? true,
    };
  }

  /** The contents follow the frame. */
  abstract layOut(): void;
  abstract show(): void;
  abstract isVisible(): boolean;
  /** A window that went out of sight lets another one have the keyboard. */
  abstract wentAway(): void;
  abstract cameBack(): void;

  /** Where the window truly lies, which the app may not learn. */
  get place(): Electron.Rectangle {
    return { ...this.#bounds };
  }

  getBounds(): Electron.Rectangle {
    return toldBounds(this.#bounds);
  }
  getContentBounds(): Electron.Rectangle {
    return toldBounds(this.#bounds);
  }
  getNormalBounds(): Electron.Rectangle {
    return toldBounds(this.#normalBounds);
  }
  getSize(): number[] {
    return [this.#bounds.width, this.#bounds.height];
  }
  getContentSize(): number[] {
    return this.getSize();
  }
  getPosition(): number[] {
    const { x, y } = this.getBounds();
    return [x, y];
  }
  getMinimumSize(): number[] {
    return [this.#minimum.width, this.#minimum.height];
  }
  getMaximumSize(): number[] {
    return [this.#maximum.width, this.#maximum.height].map((size) =>
      size === Infinity ? 0 : size,
    );
  }

  setBounds(bounds: Partial<Electron.Rectangle>, _animate?: boolean): void {
    requireWholeNumbers(bounds);
    const { x, y } = this.#bounds;
    const asked = { ...this.#bounds, ...bounds, ...(isWayland() && { x, y }) };
    this.#place(this.#limited(throughPixels(asked)));
  }

  /** The person drags the window. */
  moveByHand(x: number, y: number): void {
    this.#place(this.#limited({ ...this.#bounds, x, y }));
  }

  setContentBounds(bounds: Electron.Rectangle): void {
    this.setBounds(bounds);
  }

  setSize(width: number, height: number, _animate?: boolean): void {
    this.setBounds({ width, height });
  }

  setContentSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  setPosition(x: number, y: number, _animate?: boolean): void {
    this.setBounds({ x, y });
  }

  setMinimumSize(width: number, height: number): void {
    requireWholeNumbers({ width, height });
    // A smaller window stays as it is until somebody changes its size.
    this.#minimum = { width, height };
  }

  setMaximumSize(width: number, height: number): void {
    this.#maximum = { width: width || Infinity, height: height || Infinity };
    this.#place(this.#limited(this.#bounds));
  }

  center(): void {
    const { workArea } = screen.getDisplayMatching(this.#bounds);
    const { width, height } = this.#bounds;
    this.setPosition(
      Math.round(workArea.x + (workArea.width - width) / 2),
      Math.round(workArea.y + (workArea.height - height) / 2),
    );
  }

  isMaximized(): boolean {
    return this.#isMaximized;
  }
  isMinimized(): boolean {
    return this.#isMinimized;
  }
  isFullScreen(): boolean {
    return this.#isFullScreen;
  }
  isNormal(): boolean {
    return !this.#isMaximized && !this.#isMinimized && !this.#isFullScreen;
  }

  /** Shows a hidden window, too. */
  maximize(): void {
    if (this.#isMinimized) this.restore();
    if (!this.isVisible()) this.show();
    if (this.#isMaximized) return;
    this.#isMaximized = true;
    this.#place(screen.getDisplayMatching(this.#bounds).workArea);
    this.emit('maximize');
    this.#changed();
  }

  unmaximize(): void {
    if (!this.#isMaximized) return;
    this.#isMaximized = false;
    this.#place(this.#normalBounds);
    this.emit('unmaximize');
    this.#changed();
  }

  minimize(): void {
    if (this.#isMinimized) return;
    this.#isMinimized = true;
    this.wentAway();
    this.emit('minimize');
    this.#changed();
  }

  restore(): void {
    if (!this.#isMinimized) return;
    this.#isMinimized = false;
    this.cameBack();
    this.emit('restore');
    this.#changed();
  }

  /** Most systems take their time, and tell it after the call; on Windows it is told before it is true. */
  setFullScreen(fullScreen: boolean): void {
    if (fullScreen === this.#isFullScreen || (fullScreen && !this.#flags.fullScreenable)) return;
    const tell = () => this.emit(fullScreen ? 'enter-full-screen' : 'leave-full-screen');
    if (process.platform === 'win32') tell();
    else queueMicrotask(tell);
    this.#isFullScreen = fullScreen;
    const { bounds, workArea } = screen.getDisplayMatching(this.#bounds);
    if (fullScreen) this.#place(bounds);
    else this.#place(this.#isMaximized ? workArea : this.#normalBounds);
    this.#changed();
  }

  isResizable(): boolean {
    return this.#flags.resizable;
  }
  isMovable(): boolean {
    return this.#flags.movable;
  }
  isMinimizable(): boolean {
    return this.#flags.minimizable;
  }
  isMaximizable(): boolean {
    return this.#flags.maximizable;
  }
  isClosable(): boolean {
    return this.#flags.closable;
  }
  isFullScreenable(): boolean {
    return this.#flags.fullScreenable;
  }
  isFocusable(): boolean {
    return this.#flags.focusable;
  }

  setResizable(resizable: boolean): void {
    this.#flags.resizable = resizable;
  }
  setMovable(movable: boolean): void {
    this.#flags.movable = movable;
  }
  setMinimizable(minimizable: boolean): void {
    this.#flags.minimizable = minimizable;
  }
  setMaximizable(maximizable: boolean): void {
    this.#flags.maximizable = maximizable;
  }
  setClosable(closable: boolean): void {
    this.#flags.closable = closable;
  }
  setFullScreenable(fullScreenable: boolean): void {
    this.#flags.fullScreenable = fullScreenable;
  }
  setFocusable(focusable: boolean): void {
    this.#flags.focusable = focusable;
  }

  #limited(bounds: Electron.Rectangle): Electron.Rectangle {
    const { width, height } = bounds;
    const maximum = this.#maximum ?? unlimited;
    return {
      x: Math.round(bounds.x),
      y: Math.round(bounds.y),
      width: Math.round(Math.max(Math.min(width, maximum.width), this.#minimum.width, 1)),
      height: Math.round(Math.max(Math.min(height, maximum.height), this.#minimum.height, 1)),
    };
  }

  #place(bounds: Electron.Rectangle): void {
    const before = this.#bounds;
    this.#bounds = { ...bounds };
    if (this.isNormal()) this.#normalBounds = this.#bounds;
    const moved = before.x !== bounds.x || before.y !== bounds.y;
    const resized = before.width !== bounds.width || before.height !== bounds.height;
    if (resized) {
      this.layOut();
      this.emit('resize');
    }
    if (moved && !isWayland()) {
      this.emit('move');
      if (process.platform === 'darwin') this.emit('moved');
    }
    if (moved || resized) this.#changed();
  }

  #changed(): void {
    announceChange({ topic: 'windows' });
  }
}
