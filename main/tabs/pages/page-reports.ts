import { loggableUrl } from '@main/shared/logger';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** The site's pages draw their project's colour a while after they have loaded. */
const COLOR_DELAY_MS = 1000;

/** Tells the strip, and whoever else follows the tab, where its page is and what it is called. */
export function reportPage(tabId: string, tab: TabView, parts: TabWindowParts): void {
  const { state, connectMode, tabViews } = parts;
  const { page, type } = tab;
  const isLocal = type === 'time-assistant';
  let colorTimer: NodeJS.Timeout | undefined;

  function readColorSoon(): void {
    if (isLocal) return;
    clearTimeout(colorTimer);
    const read = (): void => parts.projectColors.extractProjectColor(tabId, tab);
    colorTimer = setTimeout(read, COLOR_DELAY_MS);
  }

  function reportTitle(title: string): void {
    // Another account's tab may go by its id.
    if (parts.leftPages.isLeft(tab)) return;
    parts.sendToRenderer('tab-title-updated', { tabId, title });
    if (state.activeTabId === tabId) parts.title.updateWindowTitle();
  }

  /** A page of an integration goes by its title alone: the tab stays what it was before. */
  function reportPlace(url: string): void {
    if (parts.leftPages.isLeft(tab) || connectMode.isAtConnectPage(tab, url)) return;
    if (!isLocal) parts.sendToRenderer('tab-url-updated', { tabId, url });
    parts.visits.recordTabVisit(tabId);
    readColorSoon();
  }

  page.on('did-start-loading', () => (tab.navigating = true));
  page.on('did-stop-loading', () => {
    tab.navigating = false;
    connectMode.endStaleConnectInTab(tab);
  });
  page.on('did-navigate', (_event, url) => {
    parts.log('DEBUG', 'Tab navigated', { tabId, url: loggableUrl(url) });
    connectMode.noteArrival(tab, url);
    const connectTitle = connectMode.connectTabTitle(tab, url);
    if (connectTitle) reportTitle(connectTitle);
    tabViews.sendNavigationState(tabId);
    if (state.activeTabId === tabId) parts.findBar.pageArrived();
    reportPlace(url);
  });
  page.on('did-navigate-in-page', (_event, url, isMainFrame) => {
    if (!isMainFrame) return;
    parts.log('DEBUG', 'Tab in-page navigation', { tabId, url: loggableUrl(url) });
    tabViews.sendNavigationState(tabId);
    reportPlace(url);
  });
  page.on('page-title-updated', (_event, pageTitle) => {
    if (state.tabCrashState.get(tabId)?.loadFailed) return;
    tab.title = pageTitle;
    const title = connectMode.connectTabTitle(tab, page.getURL()) ?? pageTitle;
    parts.log('DEBUG', 'Tab title updated', { tabId, title: loggableTitle(title) });
    reportTitle(title);
    parts.visits.recordTabVisit(tabId);
  });
  page.on('did-finish-load', () => {
    readColorSoon();
    // The site's pages look a little different in the app.
    const mark = "document.documentElement.classList.add('desktopapp')";
    page.executeJavaScript(mark).catch(() => undefined);
  });
  page.on('found-in-page', (_event, result) => parts.findBar.handleFoundInPage(tabId, result));
  page.once('destroyed', () => clearTimeout(colorTimer));
}

/** A page without a title goes by its address, which can hold codes and tokens. */
function loggableTitle(title: string): string {
  const isAddress = /^\S+[?#]\S*$/.test(title);
  return isAddress ? loggableUrl(title) : title;
}
