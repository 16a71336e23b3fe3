import type { ArgsOf, MessageArgs } from '@common/bridge/by-channel';
import type { OverlayName, overlays } from '@common/bridge/overlays';
import type { OverlayTheme } from '@common/bridge/port';
import type { EventChannel, MessageChannel, WireEvents } from '@common/bridge/wire';
import { listen, sendToPage } from '@main/shared/registration';
import { arrange, followPlaceInUse } from '@main/shared/windows/in-sight';
import { loadLocalPage } from '@main/shared/windows/local-page';
import type { Input, Rectangle, WebContents, WebContentsView } from 'electron';
import { armWindowKeys } from '../commands/window-keys';
import type { TabWindowParts } from '../parts';
import { EarlyKeys } from './early-keys';
import { openOverlayPage } from './overlay-page';

/** What had the focus has to be done with the key or click that opened the overlay. */
const FOCUS_DELAY_MS = 16;
/** For a page that doesn't answer. */
const CLEAR_LIMIT_MS = 150;

/** Of any channel; the options' type holds each listener to the payload of its own. */
type Listener = (...args: never[]) => void;

type PageMessages<Name extends OverlayName> = MessageArgs<never, (typeof overlays)[Name]>;

export interface OverlayViewOptions<Name extends OverlayName> {
  /** Begins its channels, and names its page's folder in `renderer/`. */
  name: Name;
  /** Where it goes in the window's content; null leaves it where it is. */
  computeBounds?: () => Rectangle | null;
  /** About where its page shows something, when the rest of it is clear. */
  cardIn?: (page: Rectangle) => Rectangle | null;
  /** Its page has loaded while the overlay is open: send it what it shows. */
  onReady?: () => void;
  /** The keyboard has gone elsewhere: somebody pressed beside it, or went to another window. */
  onLeft?: () => void;
  /** Before its page loads. */
  onCreated?: (page: WebContents) => void;
  /** What its own page says, and no other. */
  messages?: {
    [Channel in keyof PageMessages<Name>]?: (...args: ArgsOf<PageMessages<Name>, Channel>) => void;
  };
  /** Default true. */
  takesFocus?: boolean;
  /** Its page empties itself before the view goes, so that it shows nothing old the next time. */
  clearsBeforeDetach?: boolean;
  /** Ends its page after that long out of sight; by default it stays. */
  idleDestroyMs?: number;
}

/** A page over the tabs, in a transparent view. No operation raises an error. */
export interface OverlayView {
  readonly isOpen: boolean;
  readonly view: WebContentsView | null;
  /** Its page while that lives. */
  readonly page: WebContents | null;
  /** Shows it on top. False when there is no window for it. */
  attach(): boolean;
  /** Takes it out of the window; its page stays for the next time. */
  detach(): void;
  isAttached(): boolean;
  raise(): void;
  reposition(): void;
  /** What is seen of it on the screen while it has the keyboard. */
  placeInUse(): Rectangle | null;
  send<Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void;
  /** Also while it is hidden. */
  sendTheme(theme: OverlayTheme): void;
  focusSoon(): void;
  /** It is about to open: keys that are pressed from now on are meant for it. */
  expectKeys(): void;
  /** Takes a key that was pressed on another page; false when the key isn't meant for it. */
  keepKey(press: Input): boolean;
  /** False when there is no page to inspect. */
  openDevTools(): boolean;
  /** Ends it; a later `attach` starts anew. */
  destroy(): void;
}

export function createOverlayView<Name extends OverlayName>(
  parts: TabWindowParts,
  options: OverlayViewOptions<Name>,
): OverlayView {
  const { computeBounds, onReady, takesFocus = true, clearsBeforeDetach, idleDestroyMs } = options;
  const name: OverlayName = options.name;
  const earlyKeys = new EarlyKeys();

  let current: { view: WebContentsView; page: WebContents } | null = null;
  let isOpen = false;
  /** Its page has loaded and listens. */
  let isReady = false;
  let isListening = false;
  let clearing: { token: number; limit: NodeJS.Timeout } | null = null;
  let lastToken = 0;
  let idle: NodeJS.Timeout | undefined;

  /** Once: listeners on the main process's side stay, views come and go. */
  function listenToPage(): void {
    if (isListening) return;
    isListening = true;
    const hear = (channel: MessageChannel, listener: Listener): void =>
      listen(channel, (event, ...args) => {
        if (current && event?.sender === current.page) listener(...(args as never[]));
      });

    hear(`${name}-ready`, () => {
      isReady = true;
      if (!isOpen) return;
      onReady?.();
      // Whoever went to another app while the page loaded keeps typing there.
      if (takesFocus && parts.window?.isFocused()) focusSoon();
    });
    hear(`${name}-took-keys`, handOverKeys);
    hear(`${name}-cleared`, ({ token }: { token: number }) => finishDetach(token));
    for (const [channel, listener] of Object.entries(options.messages ?? {})) {
      hear(channel as MessageChannel, listener as Listener);
    }
  }

  function open(): { view: WebContentsView; page: WebContents } {
    const view = openOverlayPage(takesFocus);
    const page = view.webContents;
    const opened = { view, page };
    current = opened;
    isReady = false;
    const end = (): void => {
      if (current !== opened) return;
      const hadKeyboard = isOpen && takesFocus;
      destroy();
      if (hadKeyboard) parts.focus.focusActiveTab();
    };
    page.once('destroyed', end);
    // A dead page would still take the clicks; its own event has to be over first.
    page.once('render-process-gone', () => setImmediate(end));
    listenToPage();
    options.onCreated?.(page);
    if (takesFocus) {
      parts.focus.follow(page);
      armWindowKeys(parts, page);
      page.on('focus', followPlaceInUse);
      page.on('blur', followPlaceInUse);
    }
    // Before it is ready nobody can have left it: the keyboard only settles after the press.
    page.on('blur', () => isOpen && isReady && options.onLeft?.());
    loadLocalPage(page, name).catch((error: unknown) => {
      if (current !== opened) return;
      parts.log('ERROR', 'An overlay could not load', { name, error: String(error) });
    });
    return opened;
  }

  function isAttached(): boolean {
    return current !== null && (parts.window?.contentView.children.includes(current.view) ?? false);
  }

  function raise(): void {
    if (current && isAttached()) parts.window?.contentView.addChildView(current.view);
  }

  function reposition(): void {
    const bounds = isOpen && current ? computeBounds?.() : null;
    if (bounds) current?.view.setBounds(bounds);
  }

  function placeInUse(): Rectangle | null {
    if (!parts.window || !isOpen || !current?.page.isFocused()) return null;
    const content = parts.window.getContentBounds();
    const page = current.view.getBounds();
    const card = options.cardIn?.(page) ?? { ...page, x: 0, y: 0 };
    return { ...card, x: content.x + page.x + card.x, y: content.y + page.y + card.y };
  }

  function setOpen(open: boolean): void {
    if (open === isOpen) return;
    isOpen = open;
    // At once: what was chosen in a menu may ask which windows are seen.
    arrange();
    if (options.onLeft) parts.sendToRenderer('menu-open-changed', { isOpen });
  }

  function attach(): boolean {
    const { window } = parts;
    if (!window) return false;
    const { view, page } = current ?? open();
    stopTimers();
    if (takesFocus && !page.isFocused()) earlyKeys.expect();
    setOpen(true);
    reposition();
    // One that is there already moves to the top.
    window.contentView.addChildView(view);
    page.setBackgroundThrottling(false);
    return true;
  }

  function detach(): void {
    earlyKeys.take();
    if (clearing || !(isOpen || isAttached())) return;
    setOpen(false);
    if (idleDestroyMs !== undefined) idle = setTimeout(destroy, idleDestroyMs);
    if (!clearsBeforeDetach || !isAttached()) return takeAway();
    const token = ++lastToken;
    clearing = { token, limit: setTimeout(() => finishDetach(token), CLEAR_LIMIT_MS) };
    send(`${name}-clear`, { token });
  }

  /** The answer may belong to an earlier time. */
  function finishDetach(token: number): void {
    if (clearing?.token !== token) return;
    clearTimeout(clearing.limit);
    clearing = null;
    takeAway();
  }

  function takeAway(): void {
    if (!current) return;
    if (isAttached()) parts.window?.contentView.removeChildView(current.view);
    if (!current.page.isDestroyed()) current.page.setBackgroundThrottling(true);
  }

  function stopTimers(): void {
    clearTimeout(idle);
    clearTimeout(clearing?.limit);
    clearing = null;
  }

  const send: OverlayView['send'] = (channel, ...payload) =>
    sendToPage(current?.page, channel, ...payload);

  function focusSoon(): void {
    setTimeout(() => {
      if (!isOpen || !current) return;
      // Before the page has the keyboard: what comes after stands after it.
      current.page.focus();
      handOverKeys();
    }, FOCUS_DELAY_MS);
  }

  /**
   * A key that the page gets by itself can overtake those that come by message. So it gets none
   * by itself, also with the keyboard, until it has taken all that were pressed before.
   */
  function handOverKeys(): void {
    if (!isReady || !current) return;
    const keys = earlyKeys.drain();
    if (keys.length > 0) send(`${name}-typed`, { keys });
    else if (current.page.isFocused()) earlyKeys.take();
  }

  function destroy(): void {
    stopTimers();
    earlyKeys.take();
    setOpen(false);
    if (!current) return;
    takeAway();
    const { page } = current;
    current = null;
    if (!page.isDestroyed()) page.close();
  }

  return {
    get isOpen() {
      return isOpen;
    },
    get view() {
      return current?.view ?? null;
    },
    get page() {
      return current?.page ?? null;
    },
    attach,
    detach,
    isAttached,
    raise,
    reposition,
    placeInUse,
    send,
    sendTheme: (theme) => send(`${name}-theme-changed`, { theme }),
    focusSoon,
    expectKeys: () => earlyKeys.expect(),
    keepKey: (press) => earlyKeys.keep(press),
    openDevTools() {
      current?.page.openDevTools({ mode: 'detach' });
      return current !== null;
    },
    destroy,
  };
}
