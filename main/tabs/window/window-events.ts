import { keepPlacement, PLACEMENT_KEYS } from '@main/shared/windows/saved-placement';
import { clampToWorkArea } from '@main/shared/windows/placement';
import { app, screen, type BrowserWindow } from 'electron';
import type { TabWindowParts } from '../parts';
import { closeWindow, endWindow } from './closing';

/** A display with another scale may report the content's size late. */
const SECOND_LOOK_MS = 100;

export function followWindow(parts: TabWindowParts, window: BrowserWindow): void {
  const { state, context, visibility, placement } = parts;
  const isMac = context.platformString === 'darwin';

  window.once('ready-to-show', () => {
    if (context.platformString === 'win32') window.setIcon(context.getWindowIconPath());
    if (isMac) void app.dock?.show();
    else window.setSkipTaskbar(false);
  });
  window.on('page-title-updated', (event) => event.preventDefault());

  window.on('maximize', () => {
    parts.sendToRenderer('window-maximized');
    state.maximizedDisplayId = displayOf(window).id;
    placement.updateBrowserViewBounds();
  });
  window.on('unmaximize', () => {
    parts.sendToRenderer('window-unmaximized');
    keepOnMaximizedDisplay(parts, window);
    placement.updateBrowserViewBounds();
  });
  window.on('move', () => {
    const { id } = displayOf(window);
    if (window.isMaximized()) state.maximizedDisplayId = id;
    if (id === state.displayId) return;
    state.displayId = id;
    placement.updateBrowserViewBounds();
    setTimeout(() => placement.updateBrowserViewBounds(), SECOND_LOOK_MS);
  });
  window.on('resize', () => {
    if (!window.isMinimized()) placement.updateBrowserViewBounds();
  });

  window.on('restore', () => visibility.onWindowRevealed('window-restore'));
  window.on('show', () => {
    if (!isMac) window.setSkipTaskbar(false);
    visibility.onWindowRevealed('window-show');
  });
  window.on('focus', () => {
    visibility.onWindowRevealed('window-focus');
    parts.focus.giveBack();
    offerCopiedLink(parts);
  });
  window.on('blur', () => {
    parts.accountMenu.dismiss();
    const message = 'paste-link: could not note the clipboard on leaving';
    parts.pasteLinks.noteWindowLeft().catch(warn(parts, message));
  });
  window.on('hide', () => {
    state.windowWasSuspended = true;
    parts.accountMenu.dismiss();
    visibility.onWindowHidden();
  });
  window.on('minimize', () => {
    parts.accountMenu.dismiss();
    visibility.onWindowHidden();
  });

  // After the window has been moved back to its display.
  const savePlacement = keepPlacement(window, PLACEMENT_KEYS.tabWindow, context.dataManager);
  window.on('close', (event) => closeWindow(parts, window, event, savePlacement));
  window.on('closed', () => endWindow(parts, window));
}

/** Once there is a strip that can open it: the window has the focus before that. */
export function offerCopiedLink(parts: TabWindowParts): void {
  if (!parts.window?.isFocused() || !parts.accountChoice.isStripReady()) return;
  parts.pasteLinks.offerFromClipboard().catch(warn(parts, 'paste-link: offer failed'));
}

const displayOf = (window: BrowserWindow) => screen.getDisplayMatching(window.getBounds());

function warn(parts: TabWindowParts, message: string) {
  return (error: unknown): void => parts.log('WARN', message, { error: String(error) });
}

/** The system may put a window that leaves its maximised state back where it was before that. */
function keepOnMaximizedDisplay({ state }: TabWindowParts, window: BrowserWindow): void {
  const display = screen.getAllDisplays().find(({ id }) => id === state.maximizedDisplayId);
  state.maximizedDisplayId = null;
  const current = displayOf(window);
  if (!display || display.id === current.id) return;
  const { x, y, width, height } = window.getBounds();
  const moved = {
    x: x + display.workArea.x - current.workArea.x,
    y: y + display.workArea.y - current.workArea.y,
    width,
    height,
  };
  window.setBounds(clampToWorkArea(moved, display.workArea));
}
