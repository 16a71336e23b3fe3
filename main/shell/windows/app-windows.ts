import { sendOnceLoaded } from '@main/shared/registration';
import { app, type BrowserWindow } from 'electron';
import { awaitFiles } from '@main/shared/windows/in-sight';
import { placeOver } from '@main/shared/windows/placement';
import { whenTypingRests } from '@main/shared/typing-rest';
import type { WindowRequest } from '@main/shared/windows/requests';
import type { SmallWindowsHost } from './small-windows';
import {
  askOver,
  bringToFront,
  comeBetween,
  handBackKeyboard,
  isAlive,
  isInSight,
  parentFor,
  standOver,
} from '@main/shared/windows/stand';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS } from './window-table';

const TAB_KEY = /^[a-z]{1,32}$/i;

/** The parent comes forward before its child is gone, so that no other app does. */
const HAND_BACK_MS = 50;

/** Settings, Manage Accounts, Report a Problem, Send Feedback and the Update window. */
export class AppWindows {
  readonly settings: WindowSlot;
  readonly manageAccounts: WindowSlot;
  readonly reportProblem: WindowSlot;
  readonly sendFeedback: WindowSlot;
  readonly update: WindowSlot<{ anchor: BrowserWindow | null }>;

  constructor(private readonly host: SmallWindowsHost) {
    this.settings = new WindowSlot(SMALL_WINDOWS.settings, host);
    this.manageAccounts = new WindowSlot(SMALL_WINDOWS.manageAccounts, host);
    this.reportProblem = new WindowSlot(SMALL_WINDOWS.reportProblem, host);
    this.sendFeedback = new WindowSlot(SMALL_WINDOWS.sendFeedback, host);
    this.update = new WindowSlot(SMALL_WINDOWS.update, host);
  }

  showSettings(request: WindowRequest): void {
    const tab = TAB_KEY.test(request.tab ?? '') ? request.tab : undefined;
    const checkForUpdates = request.checkForUpdates === true;
    const { window } = this.settings;
    if (window) {
      bringToFront(window);
      if (tab || checkForUpdates) {
        sendOnceLoaded(window.webContents, 'settings-show-tab', { tab, checkForUpdates });
      }
      this.#offerUpdate(window);
      return;
    }
    const query = { ...(tab && { tab }), ...(checkForUpdates && { check: '1' }) };
    this.#openDialog(this.settings, request, query).once('show', () => {
      if (this.settings.window) this.#offerUpdate(this.settings.window);
    });
  }

  showManageAccounts(request: WindowRequest): void {
    const { window } = this.manageAccounts;
    if (window) bringToFront(window);
    else this.#openDialog(this.manageAccounts, request);
  }

  /** Report a Problem or Send Feedback. Never on top, since the user may have to look something up. */
  showSupport(slot: WindowSlot, request: WindowRequest): void {
    if (slot.window) {
      bringToFront(slot.window);
      return;
    }
    const { parentWindow } = request;
    const parent = parentFor(request);
    const window = slot.open({
      place: placeOver(parentWindow, slot.look.size),
      stand: parent ? { ...askOver(parent), alwaysOnTop: false } : {},
      handOver: null,
    });
    awaitFiles(window);
    handBackKeyboard(window, () => {
      if (isAlive(parentWindow)) parentWindow.focus();
    });
  }

  showUpdate({ parentWindow, unasked }: WindowRequest): void {
    const anchor = isAlive(parentWindow) ? parentWindow : this.#firstVisibleWindow();
    const { window, handOver } = this.update;
    // It moves over to Settings, except with a download, whose progress it shows.
    const moves =
      anchor !== null &&
      anchor === this.settings.window &&
      handOver?.anchor !== anchor &&
      !this.host.isUpdateDownloading();
    if (window && !moves) {
      if (unasked === 'active') comeBetween(window);
      if (unasked !== 'inactive') bringToFront(window);
      window.moveTop();
      return;
    }
    this.update.open({
      place: placeOver(anchor, this.update.look.size),
      stand: standOver(anchor),
      handOver: { anchor },
      show: (shown) => void appear(shown, unasked),
    });
  }

  #firstVisibleWindow(): BrowserWindow | null {
    const { primaryWindow, timerAppWindow, tabWindow } = this.host;
    const candidates = [this.settings.window, primaryWindow(), timerAppWindow, tabWindow];
    return candidates.find(isInSight) ?? null;
  }

  #offerUpdate(settings: BrowserWindow): void {
    if (this.host.offeredUpdate()?.version) this.showUpdate({ parentWindow: settings });
    // The updater logs a failed check.
    this.host.checkForUpdatesNow().catch(() => undefined);
  }

  #openDialog(
    slot: WindowSlot,
    request: WindowRequest,
    query?: Record<string, string>,
  ): BrowserWindow {
    const parent = parentFor(request);
    const window = slot.open({
      place: placeOver(request.parentWindow, slot.look.size),
      stand: parent ? standOver(parent) : { alwaysOnTop: true },
      handOver: null,
      query,
    });
    if (parent) handBackOnClose(window, parent);
    return window;
  }
}

/** A window takes a moment to load, and somebody may have begun to type. */
async function appear(window: BrowserWindow, unasked: WindowRequest['unasked']): Promise<void> {
  if (unasked === 'inactive') window.showInactive();
  else if (!unasked) window.show();
  else if ((await whenTypingRests()) && isAlive(window)) {
    comeBetween(window);
    window.show();
  }
}

function handBackOnClose(window: BrowserWindow, parent: BrowserWindow): void {
  window.once('close', (event) => {
    // A close that is held back would call off the quit, and who types elsewhere stays there.
    if (app.mustQuit || !isAlive(parent) || !window.isFocused()) return;
    event.preventDefault();
    window.hide();
    setTimeout(() => {
      if (isAlive(parent)) {
        parent.show();
        parent.focus();
        parent.moveTop();
      }
      if (!window.isDestroyed()) window.destroy();
    }, HAND_BACK_MS);
  });
}
