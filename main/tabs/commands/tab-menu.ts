import type { MenuOverlayPayload } from '@common/bridge/overlays';
import type { TabMenuItem } from '@common/tabs/records';
import { createOverlayView, type OverlayView } from '../overlays/overlay-view';
import { menuCard } from '../overlays/placement';
import type { AccountLink } from '../page-scripts/account-links';
import type { TabWindowParts } from '../parts';
import { activeZoomPercent } from './active-page';
import { KEEP_OPEN_COMMANDS, OPTIONS_COMMANDS } from './options-commands';
import { buildOptionsMenuItems } from './options-menu-items';

export interface TabMenuRequest {
  tabId: string;
  /** A point of the strip's page. */
  anchor: unknown;
  items: TabMenuItem[];
  /** The click may be the one that has just closed this menu. */
  isToggle?: boolean;
}

/** The overlay that shows a tab's menu or the options menu. */
export interface TabMenu {
  readonly overlay: OverlayView;
  openTabMenu(request: TabMenuRequest): Promise<void>;
  openOptionsMenu(request: Pick<TabMenuRequest, 'anchor' | 'isToggle'>): void;
  /** Of whichever of the two menus is shown. */
  runMenuSelection(command: string): void;
  runOptionsCommand(command: string): void;
  /** Gives the focus back to the active tab. */
  closeTabMenu(): void;
  dismiss(): void;
  destroy(): void;
}

/** In place of a tab's id. */
const OPTIONS_MENU = '::options';
/** A press on the button of an open menu closes it, and its click then asks for it again. */
export const CLOSING_CLICK_MS = 300;

export function createTabMenu(parts: TabWindowParts): TabMenu {
  let shown: MenuOverlayPayload | null = null;
  /** By a press beside it. */
  let lastLeft: { menu: string | null; at: number } | null = null;
  let requests = 0;

  const overlay = createOverlayView(parts, {
    name: 'tab-menu',
    clearsBeforeDetach: true,
    computeBounds: () => parts.overlays.menuOverlayBounds(),
    cardIn: (page) => shown && menuCard(shown.anchor, page),
    onReady: sendMenu,
    onLeft() {
      const menu = shown?.source === 'options' ? OPTIONS_MENU : (shown?.tabId ?? null);
      closeTabMenu();
      lastLeft = { menu, at: Date.now() };
    },
  });

  function sendMenu(): void {
    if (shown) overlay.send('tab-menu-open', shown);
  }

  function isClosingClick(menu: string, isToggle = false): boolean {
    const hasJustClosed = lastLeft?.menu === menu && Date.now() - lastLeft.at < CLOSING_CLICK_MS;
    if (!isToggle || !hasJustClosed) return false;
    lastLeft = null;
    return true;
  }

  function showMenu(menu: Omit<MenuOverlayPayload, 'theme'>): void {
    requests++;
    parts.commandPalette.dismiss();
    shown = { theme: parts.overlays.overlayTheme(), ...menu };
    if (!overlay.attach()) return;
    sendMenu();
    overlay.focusSoon();
  }

  function dismiss(): void {
    requests++;
    overlay.detach();
    shown = null;
  }

  function closeTabMenu(): void {
    if (!overlay.isOpen) return;
    dismiss();
    parts.focus.focusActiveTab();
  }

  function runOptionsCommand(command: string): void {
    const run = OPTIONS_COMMANDS.get(command);
    if (!run) return;
    if (!KEEP_OPEN_COMMANDS.has(command)) {
      closeTabMenu();
      run(parts);
      return;
    }
    run(parts);
    if (!overlay.isOpen) return;
    overlay.send('tab-menu-update', { zoomPercent: activeZoomPercent(parts) });
  }

  function runTabMenuCommand(command: string): void {
    const tabId = shown?.tabId;
    closeTabMenu();
    if (!tabId) return;
    if (command === 'paste-link') {
      parts.pasteLinks.pasteLinkIntoTab(tabId).catch((error: unknown) => {
        const data = { tabId, error: String(error) };
        parts.log('WARN', 'paste-link: tab menu paste failed', data);
      });
      return;
    }
    // The strip's editor needs the keyboard before it appears.
    if (command === 'rename') parts.focus.setTabBarEditing(true);
    parts.sendToRenderer('tab-menu-command', { tabId, command });
  }

  return {
    overlay,

    async openTabMenu({ tabId, anchor, items, isToggle }) {
      if (!parts.window || !tabId || isClosingClick(tabId, isToggle)) return;
      parts.accountMenu.dismiss();
      const request = ++requests;
      const canPaste = await canPasteLink(parts, tabId, items);
      if (request !== requests || !parts.window) return;
      showMenu({
        source: 'tab',
        tabId,
        anchor: parts.overlays.toMenuAnchor(anchor),
        items: items.map((item) =>
          item.id === 'paste-link' ? { ...item, disabled: !canPaste } : item,
        ),
      });
    },

    openOptionsMenu({ anchor, isToggle }) {
      if (!parts.window || isClosingClick(OPTIONS_MENU, isToggle)) return;
      parts.accountMenu.dismiss();
      const items = buildOptionsMenuItems({
        context: parts.context.getOptionsMenuContext(),
        isMac: parts.context.platformString === 'darwin',
        hasActiveTab: parts.activeView !== null,
        zoomPercent: activeZoomPercent(parts),
      });
      const point = parts.overlays.toMenuAnchor(anchor);
      showMenu({ source: 'options', tabId: null, anchor: { ...point, align: 'right' }, items });
    },

    runMenuSelection(command) {
      const handlers = { options: runOptionsCommand, tab: runTabMenuCommand };
      routeMenuSelection(shown?.source, command, handlers);
    },
    runOptionsCommand,
    closeTabMenu,
    dismiss,
    destroy: () => overlay.destroy(),
  };
}

export function routeMenuSelection(
  source: MenuOverlayPayload['source'] | undefined,
  command: string,
  handlers: Record<MenuOverlayPayload['source'], (command: string) => void>,
): void {
  if (command) handlers[source === 'options' ? 'options' : 'tab'](command);
}

/** Where the clipboard is read only on request, a choice of the item tells. */
async function canPasteLink(
  parts: TabWindowParts,
  tabId: string,
  items: readonly TabMenuItem[],
): Promise<boolean> {
  const isAsked = items.some(({ id }) => id === 'paste-link');
  if (!isAsked || parts.pasteLinks.readsOnRequestOnly) return true;
  return (await pasteLinkTargetFor(parts, tabId)) !== null;
}

/** The copied link that "Paste link" would open in the tab. */
async function pasteLinkTargetFor(
  { registry, pasteLinks }: TabWindowParts,
  tabId: string,
): Promise<AccountLink | null> {
  const owner = registry.ownerOfTab(tabId);
  return owner && !registry.isTabSigningIn(tabId) ? pasteLinks.linkForAccount(owner) : null;
}
