import type { Point } from '@common/bridge/overlays';
import { textOf } from '@common/values/text-of';
import type { FoundInPageResult, WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import { findKeyOf, type FindKey } from './find-keys';
import { createOverlayView, type OverlayView } from './overlay-view';
import { placeFindBar } from './placement';

export interface FindOptions {
  forward?: boolean;
  /** Starts a new search. */
  findNext?: boolean;
  matchCase?: boolean;
}

export interface FindBarManager {
  readonly overlay: OverlayView;
  /** Hears the find keys and Escape on a page before the page does. */
  armKeys(page: WebContents): void;
  find(): void;
  findNext(forward: boolean): void;
  open(): void;
  /** Also ends the search and gives the focus back to the active tab. */
  close(): void;
  dismiss(): void;
  /** The active tab shows another page: whoever is typing in the bar means that one. */
  pageArrived(): void;
  setQuery(query: unknown): void;
  findInPage(text: string, options?: FindOptions): void;
  /** In that tab, else in the active one. */
  stopFindInPage(tabId?: string | null): void;
  /** For the `found-in-page` of every tab's page. */
  handleFoundInPage(tabId: string, result: FoundInPageResult): void;
  beginDrag(): void;
  dragBy(dx: number, dy: number): void;
  endDrag(): void;
  destroy(): void;
}

interface Search {
  tabId: string | null;
  text: string;
}

export function createFindBarManager(parts: TabWindowParts): FindBarManager {
  const { state } = parts;
  /** Also offered the next time. */
  let query = '';
  let search: Search | null = null;
  /** Where the user has put the bar. */
  let position: Point | null = null;
  let dragOrigin: Point | null = null;

  const overlay = createOverlayView(parts, {
    name: 'find-bar',
    computeBounds: placeBar,
    onCreated: armKeys,
    onReady: sendOpen,
  });

  function placeBar() {
    const area = parts.overlays.contentArea();
    return area && placeFindBar(area, position);
  }

  function sendOpen(): void {
    const theme = parts.overlays.overlayTheme();
    overlay.send('find-bar-open', { query, theme, tabId: state.activeTabId });
  }

  function armKeys(page: WebContents): void {
    const isMac = parts.context.platformString === 'darwin';
    page.on('before-input-event', (event, input) => {
      const key = findKeyOf(input, isMac);
      if (key && takeKey(key)) event.preventDefault();
    });
  }

  /** False for an Escape that has nothing to close, or ends the editor of a tab's name. */
  function takeKey(key: FindKey): boolean {
    if (key === 'find') find();
    else if (key !== 'escape') findNext(key === 'next');
    else if (parts.accountMenu.overlay.isOpen || parts.tabMenu.overlay.isOpen) {
      parts.tabMenu.closeTabMenu();
      parts.accountMenu.closeAccountMenu();
    } else if (overlay.isOpen && !state.tabBarEditing) close();
    else return false;
    return true;
  }

  function find(): void {
    parts.log('DEBUG', 'Find triggered', { activeTabId: state.activeTabId });
    if (!parts.window?.isFocused()) return;
    const waits = parts.firstTab.whenShown(open);
    if (waits) overlay.expectKeys();
  }

  function findNext(forward: boolean): void {
    if (!query || !parts.window?.isFocused()) return;
    if (!overlay.isOpen) open();
    findInPage(query, { forward });
  }

  function open(): void {
    if (state.activeTabId === null || !overlay.attach()) return;
    sendOpen();
    overlay.focusSoon();
  }

  function close(): void {
    overlay.detach();
    stopFindInPage();
    parts.focus.focusActiveTab();
  }

  function findInPage(text: string, options: FindOptions = {}): void {
    if (!parts.window) return;
    if (!text) return stopFindInPage();
    const { activeTabId: tabId } = state;
    const tab = parts.activeView;
    if (!tab) {
      parts.log('DEBUG', 'findInPage: no live view', { activeTabId: tabId });
      return;
    }
    const isNew = options.findNext === true || search?.tabId !== tabId || search.text !== text;
    query = text;
    search = { tabId, text };
    tab.page.findInPage(text, {
      forward: options.forward !== false,
      // Electron's name for the first search of a text.
      findNext: isNew,
      matchCase: options.matchCase === true,
    });
  }

  function stopFindInPage(tabId?: string | null): void {
    search = null;
    parts.getLiveView(tabId ?? state.activeTabId)?.page.stopFindInPage('clearSelection');
  }

  function pageArrived(): void {
    if (!overlay.isOpen) return;
    if (parts.activeView?.page.isFocused()) return dismiss();
    search = null;
    findInPage(query);
  }

  function dismiss(): void {
    overlay.detach();
    search = null;
  }

  return {
    overlay,
    armKeys,
    find,
    findNext,
    open,
    close,
    dismiss,
    pageArrived,
    setQuery: (typed) => (query = textOf(typed)),
    findInPage,
    stopFindInPage,
    handleFoundInPage(tabId, { activeMatchOrdinal, matches, finalUpdate }) {
      if (tabId !== state.activeTabId) return;
      const result = { tabId, activeMatchOrdinal, matches, finalUpdate };
      overlay.send('find-in-page-result', result);
    },
    beginDrag: () => (dragOrigin = overlay.isOpen ? placeBar() : null),
    dragBy(dx, dy) {
      if (!dragOrigin || !Number.isFinite(dx) || !Number.isFinite(dy)) return;
      position = { x: dragOrigin.x + dx, y: dragOrigin.y + dy };
      overlay.reposition();
    },
    endDrag: () => (dragOrigin = null),
    destroy() {
      search = null;
      dragOrigin = null;
      overlay.destroy();
    },
  };
}
