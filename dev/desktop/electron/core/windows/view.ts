import { EventEmitter } from 'node:events';
import { isDeepStrictEqual } from 'node:util';
import type { BrowserWindow } from './browser-window';
import { requireWholeNumbers } from './whole-numbers';

/** A piece of a window's surface that holds others, as Electron's `View`. */
export class View extends EventEmitter {
  readonly children: View[] = [];
  backgroundColor = '#FFFFFF';
  parent: View | undefined;
  /** Set on the topmost view only. */
  owner: BrowserWindow | undefined;
  #bounds: Electron.Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;

  /** Its page has ended. */
  get isOver(): boolean {
    return false;
  }

  get window(): BrowserWindow | undefined {
    return this.owner ?? this.parent?.window;
  }

  /** A view that is already there moves to the new place, by default the top. */
  addChildView(view: View, index?: number): void {
    if (view.isOver) throw new Error("Can't add a destroyed child view to a parent view");
    view.parent?.removeChildView(view);
    view.parent = this;
    this.children.splice(index ?? this.children.length, 0, view);
    this.window?.layOut();
  }

  removeChildView(view: View): void {
    const index = this.children.indexOf(view);
    if (index < 0) return;
    const { window } = this;
    this.children.splice(index, 1);
    view.parent = undefined;
    view.layOut({ x: 0, y: 0, width: 0, height: 0 }, false);
    window?.layOut();
  }

  getBounds(): Electron.Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Electron.Rectangle): void {
    const { x, y, width, height } = bounds;
    const before = this.#bounds;
    this.#bounds = { x, y, width, height };
    requireWholeNumbers(this.#bounds);
    if (!isDeepStrictEqual(before, this.#bounds)) this.emit('bounds-changed');
    if (this.window) this.window.layOut();
    else this.layOut({ x: 0, y: 0, width: 0, height: 0 }, false);
  }

  getVisible(): boolean {
    return this.#visible;
  }

  setVisible(visible: boolean): void {
    this.#visible = visible;
    this.window?.layOut();
  }

  setBackgroundColor(color: string): void {
    this.backgroundColor = color;
  }

  setBorderRadius(_radius: number): void {
    this.window?.layOut();
  }

  /** Brings what is shown in step. `frame` is the surface that the parent covers in the window. */
  layOut(frame: Electron.Rectangle, isShown: boolean): void {
    const place = this.placeIn(frame);
    for (const child of this.children) child.layOut(place, isShown && this.#visible);
  }

  placeIn(frame: Electron.Rectangle): Electron.Rectangle {
    const { x, y, width, height } = this.#bounds;
    return { x: frame.x + x, y: frame.y + y, width, height };
  }

  /** This view and all below it, the lowest first. */
  subtree(): View[] {
    return [this, ...this.children.flatMap((child) => child.subtree())];
  }
}
