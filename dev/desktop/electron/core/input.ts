import { pressGlobalKeys } from '../system/global-shortcut';
import { menuCommandFor } from '../system/menu-keys';
import { noteUserInput } from '../system/power-monitor';
import { post, TargetGone } from './channel';
import { refusableEvent } from './events';
import { codeOf, keyNumber } from './key-numbers';
import { expectContextMenu } from './pages/context-menu';
import { dragsWindowAt } from './pages/drag-region';
import { expectKey } from './pages/kept-keys';
import { answered, type WebContents } from './pages/web-contents';
import { BrowserWindow } from './windows/browser-window';

type MouseButton = 'left' | 'middle' | 'right' | 'back' | 'forward';

/** What a person's hand does in a window. Places are in the window's own pixels. */
export type PointerInput = {
  type: 'mouseMove' | 'mouseDown' | 'mouseUp' | 'wheel';
  x: number;
  y: number;
  button?: MouseButton;
  clickCount?: number;
  deltaX?: number;
  deltaY?: number;
  modifiers?: KeyModifier[];
};

export type KeyModifier = 'control' | 'shift' | 'alt' | 'meta';

/** `key` and `code` as in a page's KeyboardEvent; `text` is what the key writes, if it writes. */
export type KeyInput = {
  type: 'keyDown' | 'keyUp';
  key: string;
  code?: string;
  text?: string;
  isAutoRepeat?: boolean;
  modifiers?: KeyModifier[];
};

/** Text that arrives without keys: from an input method or a paste. */
export type TextInput = { type: 'insertText'; text: string };

/** Files let go over a page, by their paths. */
export type DropInput = { type: 'dropFiles'; x: number; y: number; paths: string[] };

export type DesktopInput = PointerInput | KeyInput | TextInput | DropInput;

interface Spot {
  page: WebContents;
  /** Where the page begins in the window. */
  left: number;
  top: number;
}

const modifierBits: Record<KeyModifier, number> = { alt: 1, control: 2, meta: 4, shift: 8 };

const bitsOf = (modifiers: KeyModifier[] = []): number =>
  modifiers.reduce((bits, modifier) => bits | modifierBits[modifier], 0);

/**
 * The button that is held while the pointer moves, per window. The page under the press hears all of
 * it, from where it lay then: it may move with the pointer.
 */
const presses = new Map<number, Spot & { button: MouseButton }>();

/** The page under the pointer of each window. */
const hovered = new WeakMap<BrowserWindow, WebContents>();

/** A page that another one lies beside or over hears that the pointer has gone there. */
function hover(window: BrowserWindow, page: WebContents): void {
  const left = hovered.get(window);
  hovered.set(window, page);
  if (!left || left === page || left.isDestroyed()) return;
  post(left.channel, 'Input.dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 });
}

/** The topmost page under a place. */
function spotAt(window: BrowserWindow, x: number, y: number): Spot {
  const over = window.embeddedViews().findLast((view) => {
    const { x: left, y: top, width, height } = view.placeInWindow();
    const isInside = x >= left && y >= top && x < left + width && y < top + height;
    return isInside && view.isShown;
  });
  const place = over?.placeInWindow() ?? { x: 0, y: 0 };
  return { page: over?.page ?? window.page, left: place.x, top: place.y };
}

/** Zoomed pages count in larger pixels. */
function pointIn({ page, left, top }: Spot, { x, y }: { x: number; y: number }) {
  const zoom = page.getZoomFactor();
  return { x: (x - left) / zoom, y: (y - top) / zoom };
}

/** Presses that the system took for the window: their page doesn't hear of the release either. */
const kept = new WeakSet<BrowserWindow>();

/** A system knows the drag regions without asking; a busy page gets the time to tell of them. */
const BUSY_LIMIT_MS = 5000;

/** Windows and Linux take what is pressed in a drag region for the window's title bar. */
async function isForTitleBar(
  window: BrowserWindow,
  spot: Spot,
  at: PointerInput,
): Promise<boolean> {
  if (process.platform === 'darwin' || window.dress.frame) return false;
  const { x, y } = pointIn(spot, at);
  const script = `(${dragsWindowAt.toString()})(${x} / innerWidth, ${y} / innerHeight)`;
  const asked = spot.page.mainFrame.executeInWorld('window', script);
  return (await answered(asked, BUSY_LIMIT_MS)) === true;
}

const heldBits = { none: 0, left: 1, right: 2, middle: 4, back: 8, forward: 16 };

const mouseTypes = {
  mouseMove: 'mouseMoved',
  mouseDown: 'mousePressed',
  mouseUp: 'mouseReleased',
  wheel: 'mouseWheel',
} as const;

async function dispatchPointer(window: BrowserWindow, input: PointerInput): Promise<void> {
  const { type, button = 'left', clickCount = 1 } = input;
  const press = type === 'mouseDown' ? undefined : presses.get(window.id);
  const spot = press && !press.page.isDestroyed() ? press : spotAt(window, input.x, input.y);
  const { page } = spot;
  hover(window, page);
  if (type === 'mouseDown' && (await isForTitleBar(window, spot, input))) {
    kept.add(window);
    window.focus();
    return;
  }
  if (type === 'mouseUp' && kept.delete(window)) return;
  if (type === 'mouseDown') {
    presses.set(window.id, { ...spot, button });
    page.askedWindows.opensAside = !input.modifiers?.includes('shift');
    window.focus();
    window.focusPage(page);
  }
  if (type !== 'mouseMove')
    page.emit('input-event', {}, { type: type === 'wheel' ? 'mouseWheel' : type });
  const isMenuClick = type === 'mouseDown' && button === 'right';
  const readMenu = isMenuClick ? await expectContextMenu(page) : undefined;
  const pressed = type === 'mouseMove' ? (press?.button ?? 'none') : button;
  if (type === 'mouseUp') presses.delete(window.id);
  const sent = page.channel.send('Input.dispatchMouseEvent', {
    type: mouseTypes[type],
    ...pointIn(spot, input),
    button: type === 'wheel' ? 'none' : pressed,
    buttons: heldBits[type === 'mouseUp' ? 'none' : pressed],
    clickCount: type === 'mouseDown' || type === 'mouseUp' ? clickCount : 0,
    modifiers: bitsOf(input.modifiers),
    ...(type === 'wheel' && { deltaX: input.deltaX ?? 0, deltaY: input.deltaY ?? 0 }),
  });
  await page.responsiveness.watch(sent);
  const parameters = await readMenu?.();
  if (parameters && !page.isDestroyed()) page.emit('context-menu', refusableEvent({}), parameters);
}

/** Commands of the text field that the browser leaves to the system's keyboard handling. */
function editCommands({ key }: KeyInput, modifiers: KeyModifier[]): string[] {
  const isCommand = modifiers.includes(process.platform === 'darwin' ? 'meta' : 'control');
  if (!isCommand || modifiers.includes('alt')) return [];
  const commands: Record<string, string> = {
    a: 'selectAll',
    c: 'copy',
    v: 'paste',
    x: 'cut',
    y: 'redo',
  };
  const name = key.toLowerCase();
  if (name === 'z') return [modifiers.includes('shift') ? 'redo' : 'undo'];
  return commands[name] ? [commands[name]] : [];
}

async function dispatchKey(window: BrowserWindow, input: KeyInput): Promise<void> {
  const page = window.focusedPage;
  const { type, key, code = codeOf(key), isAutoRepeat = false, modifiers = [] } = input;
  const electronInput = {
    type,
    key,
    code,
    isAutoRepeat,
    isComposing: false,
    shift: modifiers.includes('shift'),
    control: modifiers.includes('control'),
    alt: modifiers.includes('alt'),
    meta: modifiers.includes('meta'),
    location: 0,
    modifiers,
  } as Electron.Input;
  if (type === 'keyDown' && pressGlobalKeys(electronInput)) return;
  page.emit('input-event', {}, { type: type === 'keyDown' ? 'rawKeyDown' : type });
  const event = refusableEvent({});
  page.emit('before-input-event', event, electronInput);
  if (event.defaultPrevented || page.isDestroyed()) return;
  const command = menuCommandFor(electronInput);
  const wasKept = command && (await expectKey(page));
  const isCommand = modifiers.some((modifier) => modifier === 'control' || modifier === 'meta');
  const written = key === 'Enter' ? '\r' : key.length === 1 && !isCommand ? key : undefined;
  const text = type === 'keyDown' ? (input.text ?? written) : undefined;
  const sent = page.channel.send('Input.dispatchKeyEvent', {
    type: type === 'keyDown' && text === undefined ? 'rawKeyDown' : type,
    key,
    code,
    text,
    autoRepeat: isAutoRepeat,
    windowsVirtualKeyCode: keyNumber(key, code),
    modifiers: bitsOf(modifiers),
    // What the menu does with the selection must not happen twice.
    ...(type === 'keyDown' && !command && { commands: editCommands(input, modifiers) }),
  });
  await page.responsiveness.watch(sent);
  if (wasKept && !(await wasKept())) command?.();
}

async function dropFiles(window: BrowserWindow, input: DropInput): Promise<void> {
  const spot = spotAt(window, input.x, input.y);
  const { page } = spot;
  page.announceFiles(input.paths);
  const data = { items: [], files: input.paths, dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'])
    await page.channel.send('Input.dispatchDragEvent', { type, ...pointIn(spot, input), data });
}

/**
 * Hands input to a window as the system would: the pointer goes to the topmost page under it
 * (an embedded view or the window's own), keys go to the page that has the focus, and
 * `before-input-event` comes first. A press also focuses the window. Null is the one that has the keyboard.
 */
export async function dispatchInput(windowId: number | null, input: DesktopInput): Promise<void> {
  const window =
    windowId === null ? BrowserWindow.getFocusedWindow() : BrowserWindow.fromId(windowId);
  // The last one may just have closed.
  if (!window && windowId === null) return;
  if (!window) throw new Error(`No window has the id ${windowId}`);
  noteUserInput();
  try {
    await dispatch(window, input);
  } catch (error) {
    // A click or a key may close the page, which then never answers.
    if (!(error instanceof TargetGone)) throw error;
  }
}

async function dispatch(window: BrowserWindow, input: DesktopInput): Promise<void> {
  // A window under a modal one takes nothing; a press leads to the modal one.
  if (!window.isEnabled()) {
    if (input.type === 'mouseDown') window.focus();
    return;
  }
  switch (input.type) {
    case 'keyDown':
    case 'keyUp':
      return dispatchKey(window, input);
    case 'insertText':
      return window.focusedPage.insertText(input.text);
    case 'dropFiles':
      return dropFiles(window, input);
    default:
      return dispatchPointer(window, input);
  }
}
