import { app, BrowserWindow, type Rectangle } from 'electron';
import { isInSight, windowsOnTop } from './stand';

/*
 * Whoever has the keyboard is seen. A window that is kept on top stands with the others as long as it would cover
 * the one in which somebody works, unless that one is kept on top, too. No other window has to know of it.
 */

/** Those that had to: they are kept on top all the same, and go back there. */
const stoodDown = new Set<BrowserWindow>();
const grounds = new WeakMap<BrowserWindow, PlaceInUse>();
/** The system doesn't say which lies above which. */
const raisedAt = new WeakMap<BrowserWindow, number>();
const awaitingFiles = new WeakSet<BrowserWindow>();
let openDialogs = 0;
let lastHolder: BrowserWindow | null = null;
/** Who has had the keyboard since it was last in another program, the latest first. */
let holders: readonly BrowserWindow[] = [];
/** Who had had it when somebody came to a window. */
const holdersBefore = new WeakMap<BrowserWindow, readonly BrowserWindow[]>();

/** A note may hide a part of a main window, but of a question only its edge. */
const PART = 0.5;
const EDGE = 0.05;
/** On its way from one window to another the keyboard is nowhere for a moment. */
const AWAY_MS = 300;

/** On the screen: what has opened in a window and has the keyboard there. */
type PlaceInUse = () => Rectangle | null;

/** The tabbed window: what is kept on top is there to be seen above it, but for the place in use. */
export function standAsGround(window: BrowserWindow, placeInUse: PlaceInUse = () => null): void {
  grounds.set(window, placeInUse);
}

/** For the keyboard's way within a ground: on its way from one page to another, no place is in use for a moment. */
export function followPlaceInUse(): void {
  setImmediate(arrange);
}

/** Nothing covers it, either, while somebody fetches a file for it from another program. */
export function awaitFiles(window: BrowserWindow): void {
  awaitingFiles.add(window);
}

/** Nothing rises over the system's own dialogs, which are none of the app's windows. */
export function whileAsking<Answer>(answer: Promise<Answer>): Promise<Answer> {
  openDialogs++;
  return answer.finally(() => {
    openDialogs--;
    arrange();
  });
}

/** Takes the person's word for it: a window that is no longer to be on top doesn't go back there. */
export function setOnTop(window: BrowserWindow, isOnTop: boolean): void {
  stoodDown.delete(window);
  window.setAlwaysOnTop(isOnTop);
  arrange();
  // It has come to lie above all others that are on top.
  const holder = BrowserWindow.getFocusedWindow();
  if (holder && wouldCover(holder, window)) raise(holder);
}

export function followKeyboard(): void {
  app.on('browser-window-focus', (_event, window) => {
    lastHolder = window;
    const others = holders.filter((one) => one !== window && !one.isDestroyed());
    holdersBefore.set(window, others);
    holders = [window, ...others];
    raisedAt.set(window, performance.now());
    arrange();
  });
  // Another window may get the keyboard at once.
  app.on('browser-window-blur', () => {
    setImmediate(arrange);
    setTimeout(() => {
      if (!BrowserWindow.getFocusedWindow() && openDialogs === 0) holders = [];
    }, AWAY_MS);
  });
  app.on('browser-window-created', (_event, window) => {
    window.on('restore', arrange);
    window.once('closed', () => {
      stoodDown.delete(window);
      setImmediate(arrange);
    });
  });
}

/** Leads from a window that has closed to where somebody was before it, unless that was another program. */
export function goBackFrom(window: BrowserWindow): void {
  const before = holdersBefore.get(window)?.filter(isInSight) ?? [];
  const [next] = before;
  // While a dialog is open, nothing tells of other programs.
  if (!next || openDialogs > 0) return;
  // Nobody chose the window that the system has given the keyboard meanwhile.
  holders = before;
  next.focus();
}

/**
 * Raises a window that is only to be seen: above the tabs, but not above another one in which somebody works.
 * Whoever asks for it in a note that would hide it has it above that.
 */
export function raiseBeside(window: BrowserWindow, { unasked = false } = {}): void {
  raise(window);
  arrange();
  const holder = BrowserWindow.getFocusedWindow();
  if (!holder) return;
  const hidesIt = holder.isAlwaysOnTop() && hiddenShare(window, holder) > 1 - EDGE;
  if (unasked || !hidesIt) {
    if (wouldCover(holder, window)) raise(holder);
    return;
  }
  if (!window.isAlwaysOnTop()) {
    windowsOnTop().forEach(standDown);
    raise(holder);
  }
  raise(window);
}

function raise(window: BrowserWindow): void {
  window.moveTop();
  raisedAt.set(window, performance.now());
}

/** How much of a window another one hides that lies above it. */
export function hiddenShare(window: BrowserWindow, above: BrowserWindow): number {
  return shareUnder(window.getBounds(), above.getBounds());
}

function shareUnder(one: Rectangle, other: Rectangle): number {
  const overlap = (start: 'x' | 'y', size: 'width' | 'height'): number =>
    Math.min(one[start] + one[size], other[start] + other[size]) -
    Math.max(one[start], other[start]);
  const [width, height] = [overlap('x', 'width'), overlap('y', 'height')];
  return width > 0 && height > 0 ? (width * height) / (one.width * one.height) : 0;
}

function wouldCover(holder: BrowserWindow, above: BrowserWindow): boolean {
  if (grounds.has(holder) || above === holder) return false;
  const isDialog = holder.getParentWindow() !== null || awaitingFiles.has(holder);
  // Behind one that fills the screen, a note would be gone.
  const limit = holder.isMaximized() || holder.isFullScreen() ? 1 - EDGE : PART;
  return hiddenShare(holder, above) > (isDialog ? EDGE : limit);
}

/** The window in which somebody works, or to which they come back in a moment. */
function workplace(): BrowserWindow | null {
  const isLeftOpen = isInSight(lastHolder) && (openDialogs > 0 || awaitingFiles.has(lastHolder));
  return BrowserWindow.getFocusedWindow() ?? (isLeftOpen ? lastHolder : null);
}

function standDown(window: BrowserWindow): void {
  stoodDown.add(window);
  window.setAlwaysOnTop(false);
}

/** Settles who stands down, and who goes back on top. */
export function arrange(): void {
  const holder = workplace();
  const isFree = !holder || holder.isAlwaysOnTop() || stoodDown.has(holder);
  // Windows lowers a window together with its children, and with its parent.
  const family = (window: BrowserWindow): BrowserWindow[] =>
    [window, ...window.getChildWindows()].filter(isInSight);
  const place = holder && grounds.get(holder)?.();
  const isOver = (window: BrowserWindow): boolean =>
    place ? shareUnder(place, window.getBounds()) > EDGE : !isFree && wouldCover(holder, window);
  const isInTheWay = (window: BrowserWindow): boolean => family(window).some(isOver);
  // macOS puts a minimised window back where it stood, whatever is said meanwhile.
  const isDown = (window: BrowserWindow): boolean => isInSight(window) && !window.isAlwaysOnTop();
  const rising = [...stoodDown].filter((window) => isDown(window) && !isInTheWay(window));
  const falling = windowsOnTop().filter(isInTheWay);
  const heightOf = (window: BrowserWindow): number => raisedAt.get(window) ?? 0;
  rising.sort((one, other) => heightOf(one) - heightOf(other));
  for (const window of rising) window.setAlwaysOnTop(true);
  for (const window of falling) standDown(window);
  // Each of them lies above its new neighbours.
  if (rising.length + falling.length > 0 && holder?.isFocused()) holder.moveTop();
}
