import { announceChange } from '../../../controls';
import type { BrowserWindow } from './browser-window';
import { isWayland } from './wayland';

/** All windows, the lowest first, and the one that has the keyboard. */
const stack: BrowserWindow[] = [];
let focused: BrowserWindow | null = null;

export const stackedWindows = (): BrowserWindow[] => {
  const onTop = isWayland() ? [] : stack.filter((window) => window.isAlwaysOnTop());
  return [...stack.filter((window) => !onTop.includes(window)), ...onTop];
};

export const windowsByAge = (): BrowserWindow[] =>
  [...stack].sort((one, other) => one.id - other.id);

export const focusedWindow = (): BrowserWindow | null => focused;

export function addToStack(window: BrowserWindow): void {
  stack.push(window);
}

export function raiseWindow(window: BrowserWindow): void {
  const index = stack.indexOf(window);
  if (index < 0) return;
  stack.splice(index, 1);
  stack.push(window);
  announceChange({ topic: 'windows' });
}

/** Gives the keyboard to a window, or to another app. */
export function focusWindow(window: BrowserWindow | null): void {
  if (window === focused) return;
  const before = focused;
  focused = window;
  before?.focusChanged(false);
  window?.focusChanged(true);
  announceChange({ topic: 'windows' });
}

/** The window hides or ends: the keyboard goes to its parent, else to the next one below. */
export function passFocusOn(window: BrowserWindow): void {
  if (focused !== window) return;
  const takers = stack.filter((one) => one !== window && one.canTakeFocus());
  const parent = window.getParentWindow();
  focusWindow(takers.find((one) => one === parent) ?? takers.at(-1) ?? null);
}

export function removeFromStack(window: BrowserWindow): void {
  passFocusOn(window);
  const index = stack.indexOf(window);
  if (index >= 0) stack.splice(index, 1);
  announceChange({ topic: 'windows' });
}
