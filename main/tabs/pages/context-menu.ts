import { parseWebAddress } from '@common/sign-in/address';
import { openExternalSafe } from '@main/shared/external-links';
import { copyText } from '@main/shared/logger';
import { clickInPage, spellingItems } from '@main/shared/windows/edit-menu';
import { Menu, type ContextMenuParams, type MenuItemConstructorOptions } from 'electron';
import type { TabWindowParts } from '../parts';
import { isUrlFromSameDomain } from '../same-site';
import type { TabView } from '../state';
import { mayOpenInTab } from './link-rules';

type Items = MenuItemConstructorOptions[];

/** The menu of a right click in a tab's page. */
export function attachContextMenu(parts: TabWindowParts, tabId: string, tab: TabView): void {
  tab.page.on('context-menu', (_event, params) => {
    const { window } = parts;
    if (!window) return;
    const items = contextMenuItems(parts, tabId, tab, params);
    Menu.buildFromTemplate(items).popup({ window });
  });
}

export function contextMenuItems(
  parts: TabWindowParts,
  tabId: string,
  tab: TabView,
  params: ContextMenuParams,
): Items {
  const groups = [
    imageItems(parts, tab, params),
    linkItems(parts, tab, params),
    spellingItems(tab.page, params),
    editingItems(params),
  ];
  return [
    ...groups.flatMap((items): Items =>
      items.length > 0 ? [...items, { type: 'separator' }] : [],
    ),
    ...pageItems(parts, tabId, tab),
  ];
}

function imageItems(parts: TabWindowParts, tab: TabView, params: ContextMenuParams): Items {
  const { mediaType, srcURL, x, y } = params;
  if (mediaType !== 'image' || !srcURL) return [];
  const { page } = tab;
  return [
    {
      label: 'Open Image in New Tab',
      enabled: mayOpenInTab(srcURL),
      click: () => openInNewTab(parts, tab, srcURL),
    },
    { label: 'Copy Image', click: clickInPage(page, () => page.copyImageAt(x, y)) },
    { label: 'Copy Image Address', click: () => void copyText(srcURL) },
    {
      label: 'Save Image As...',
      click: clickInPage(page, () => {
        parts.state.forceSaveDialogForNextDownload = true;
        page.downloadURL(srcURL);
      }),
    },
  ];
}

function linkItems(parts: TabWindowParts, tab: TabView, { linkURL }: ContextMenuParams): Items {
  if (!linkURL) return [];
  return [
    { label: 'Open Link in New Tab', click: () => openLink(parts, tab, linkURL) },
    {
      label: 'Copy Link Address',
      click() {
        parts.pasteLinks.noteCopied(linkURL);
        void copyText(linkURL);
      },
    },
  ];
}

function openInNewTab(parts: TabWindowParts, { type, accountUuid }: TabView, url: string): void {
  const isOutside = type === 'external' && !isUrlFromSameDomain(url, parts.state.initialUrl);
  parts.sendToRenderer('tab-new-window', isOutside ? { url, type } : { url, accountUuid });
}

/** The page chose the address, and what the app loads by itself passes the browser's own bans. */
function openLink(parts: TabWindowParts, tab: TabView, url: string): void {
  if (parseWebAddress(url)) openInNewTab(parts, tab, url);
  else if (!parts.links.takeOwnLink(tab, url)) openExternalSafe(url, 'tab:context-menu');
}

function editingItems({ isEditable, selectionText }: ContextMenuParams): Items {
  if (isEditable) return [{ role: 'cut' }, { role: 'copy' }, { role: 'paste' }];
  return selectionText ? [{ role: 'copy' }] : [];
}

function pageItems(parts: TabWindowParts, tabId: string, { page }: TabView): Items {
  const { navigationHistory } = page;
  const items: Items = [
    { label: 'Reload', click: () => parts.closing.reloadTab(tabId) },
    {
      label: 'Back',
      enabled: navigationHistory.canGoBack(),
      click: () => parts.tabViews.goBack(tabId),
    },
    {
      label: 'Forward',
      enabled: navigationHistory.canGoForward(),
      click: () => parts.tabViews.goForward(tabId),
    },
  ];
  if (!parts.state.enableDevTools) return items;
  const inspect = clickInPage(page, () => page.openDevTools());
  return [...items, { type: 'separator' }, { label: 'Inspect', click: inspect }];
}
