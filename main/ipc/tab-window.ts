import type { ArgsOf } from '@common/bridge/by-channel';
import type { WireMessages } from '@common/bridge/wire';
import { messageOf } from '@common/errors/message-of';
import { isHomeTab } from '@common/tabs/special-tabs';
import type { IpcContext } from '@main/shell/contexts';
import { copyText } from '@main/shared/logger';
import type { TabWindowParts } from '@main/tabs/parts';
import { withRestorableAddresses } from '@main/tabs/saved/strip-tabs';
import type { IpcMainEvent } from 'electron';
import { handle, listen, sendToPage } from '@main/shared/registration';

type Context = Pick<IpcContext, 'logger' | 'tabStateManager' | 'tabWindow' | 'tabWindowManager'>;
type Parts = () => TabWindowParts | null;

/** What the strip's page and the overlays of the tabbed window ask for. */
export function register(context: Context): void {
  /** None without a window: then there is nobody to do anything for. */
  const tabs: Parts = () => {
    const manager = context.tabWindowManager;
    return manager?.isValid() ? manager.parts : null;
  };
  /** For messages that count only when they come from the strip's page. */
  const tabsOfStrip = ({ sender }: IpcMainEvent): TabWindowParts | null =>
    sender === context.tabWindow?.webContents ? tabs() : null;

  listen('tab-window-ready', (event) => {
    if (tabsOfStrip(event)) return context.tabWindowManager?.handleTabWindowReady();
  });
  registerTabs(tabs);
  registerWindow(tabs);
  registerFindBar(context, tabs);
  registerMenus(context, tabs);
  registerPalette(tabs, tabsOfStrip);

  listen('tab-window-toast', (event, toast) => void tabsOfStrip(event)?.toasts.show(toast));
  listen('tab-window-toast-hide', (event, { key }) => tabsOfStrip(event)?.toasts.hide(key));
  listen('tab-bar-paste-link', async (event) => {
    const parts = tabsOfStrip(event);
    try {
      await parts?.pasteLinks.pasteLanded('tab-bar');
    } catch (error) {
      const data = { source: 'tab-bar', error: String(error) };
      parts?.log('WARN', 'paste-link: paste failed', data);
    }
  });
  listen('tab-copy-url', (_event, { url }) => copyTabUrl(url, tabs));

  listen('save-tab-state', (_event, state) => saveTabState(context, tabs(), state));
  handle('clear-account-tab-state', (_event, accountUuid) => {
    if (accountUuid) context.tabStateManager.clearAccountTabState(accountUuid);
  });
  listen('send-to-tab-windows', (_event, { channel, data }) => {
    // The bridge lets no other channel through, but a page's word is not enough.
    if (channel !== 'branding-color-updated') return;
    const color = typeof data === 'string' ? data : null;
    sendToPage(context.tabWindow?.webContents, channel, color);
  });
}

function registerTabs(tabs: Parts): void {
  listen('tab-create', (_event, { tabId, url, ...options }) =>
    tabs()?.creation.createTab(tabId, url, { ...options, lazy: options.lazy === true }),
  );
  listen('tab-switch', (_event, { tabId }) => tabs()?.activation.switchTab(tabId));
  handle('tab-may-close', (_event, tabId) => tabs()?.closing.mayCloseTab(tabId) ?? true);
  listen('tab-close', (_event, { tabId }) => {
    tabs()?.registry.forgetClosedTab(tabId);
    tabs()?.closing.closeTab(tabId);
  });
  listen('tab-reload', (_event, { tabId }) => tabs()?.closing.reloadTab(tabId));
  listen('tab-recover', (_event, { tabId }) => tabs()?.closing.reloadTab(tabId));
  listen('tab-go-back', (_event, { tabId }) => tabs()?.tabViews.goBack(tabId));
  listen('tab-go-forward', (_event, { tabId }) => tabs()?.tabViews.goForward(tabId));
  listen('tab-set-pinned', (_event, { tabId, pinned }) => {
    tabs()?.registry.setTabPinned(tabId, pinned === true);
  });
  listen('tab-return-to-account', (_event, { tab }) => tabs()?.registry.returnTabToAccount(tab));
  listen('start-timer-for-active-tab', () => tabs()?.activeTabTimer.startTimerForActiveTab());
}

function registerWindow(tabs: Parts): void {
  listen('tab-rename-editing', (_event, { editing, focusPage }) =>
    tabs()?.focus.setTabBarEditing(editing === true, { focusPage: focusPage !== false }),
  );
  listen('tab-window-minimize', () => tabs()?.window?.minimize());
  listen('close-web-view-window', () => tabs()?.window?.close());
  listen('tab-window-open-devtools', () =>
    tabs()?.window?.webContents.openDevTools({ mode: 'detach', activate: true }),
  );
}

function registerFindBar({ logger }: Context, tabs: Parts): void {
  listen('tab-find-in-page', (_event, { tabId, text, options }) => {
    logger.log('DEBUG', 'Main', 'tab-find-in-page', { tabId, text, options });
    tabs()?.findBar.findInPage(text, options);
  });
  listen('tab-stop-find-in-page', (_event, { tabId }) => tabs()?.findBar.stopFindInPage(tabId));
  listen('find-bar-query-changed', (_event, { query }) => tabs()?.findBar.setQuery(query));
  listen('find-bar-close', () => tabs()?.findBar.close());
  listen('find-bar-drag-start', () => tabs()?.findBar.beginDrag());
  listen('find-bar-drag-move', (_event, { dx, dy }) => tabs()?.findBar.dragBy(dx, dy));
  listen('find-bar-drag-end', () => tabs()?.findBar.endDrag());
}

function registerMenus({ logger }: Context, tabs: Parts): void {
  listen('account-menu-request-open', (_event, { anchor }) =>
    tabs()?.accountMenu.openAccountMenu(anchor),
  );
  listen('account-menu-close', () => tabs()?.accountMenu.closeAccountMenu());
  listen('account-menu-select', (_event, { accountUuid }) =>
    tabs()?.accountMenu.selectAccount(accountUuid),
  );
  listen('account-menu-open-in-tab', (_event, { accountUuid }) =>
    tabs()?.accountMenu.openAccountInNewTab(accountUuid),
  );
  listen('account-menu-action', (_event, { action }) =>
    tabs()?.accountMenu.handleAccountMenuAction(action),
  );

  listen('tab-menu-request-open', async (_event, request) => {
    try {
      await tabs()?.tabMenu.openTabMenu(request);
    } catch (error) {
      const data = { message: messageOf(error) };
      logger.log('WARN', 'Main', 'tab-menu-request-open failed', data);
    }
  });
  listen('options-menu-request-open', (_event, request) =>
    tabs()?.tabMenu.openOptionsMenu(request),
  );
  listen('tab-menu-select', (_event, { command }) => tabs()?.tabMenu.runMenuSelection(command));
  listen('tab-menu-close', () => tabs()?.tabMenu.closeTabMenu());
}

function registerPalette(
  tabs: Parts,
  tabsOfStrip: (event: IpcMainEvent) => TabWindowParts | null,
): void {
  listen('command-palette-request-open', (event, request) =>
    tabsOfStrip(event)?.commandPalette.open(request),
  );
  listen('command-palette-close', () => tabs()?.commandPalette.close());
  listen('command-palette-select', ({ sender }, { id, text }) => {
    const palette = tabs()?.commandPalette;
    if (sender === palette?.overlay.page) palette.select(id, text);
  });
}

async function copyTabUrl(url: string, tabs: Parts): Promise<void> {
  if (!url) return;
  // The app's own copies are not offered back as links to paste.
  tabs()?.pasteLinks.noteCopied(url);
  const isCopied = await copyText(url);
  tabs()?.toasts.show(
    isCopied
      ? { message: 'Link copied', variant: 'success', duration: 2500, key: 'copy-link' }
      : {
          message: "Couldn't copy the link. Try again.",
          variant: 'error',
          duration: 4000,
          key: 'copy-link',
        },
  );
}

function saveTabState(
  { logger, tabStateManager }: Context,
  parts: TabWindowParts | null,
  { tabs, activeTabId, accountUuid }: ArgsOf<WireMessages, 'save-tab-state'>[0],
): void {
  if (!accountUuid) {
    const message = 'save-tab-state: missing accountUuid, cannot save tabs';
    logger.log('WARN', 'Main', message);
    return;
  }
  // A window that goes has saved its tabs itself, and what they show by then isn't theirs any more.
  if (!parts) return;
  // Sent before the strip knew that the window shows another account.
  if (parts.state.accountUuid !== accountUuid) return;
  const { initialUrl, accountName } = parts.state;
  const homeTitle = tabStateManager.getAccountTabState(accountUuid)?.tabs.find(isHomeTab)?.title;
  const site = initialUrl && { accountUuid, accountName, initialUrl, homeTitle };
  const restorable = site
    ? withRestorableAddresses(tabs, site, ({ id: tabId }) => {
        const message = 'save-tab-state: dropping external URL from tab state';
        logger.log('DEBUG', 'Main', message, { tabId, accountDomain: initialUrl });
      })
    : tabs;
  tabStateManager.saveAccountTabState(accountUuid, restorable, activeTabId);
}
