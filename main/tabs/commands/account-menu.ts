import type { AccountMenuPayload } from '@common/bridge/overlays';
import { toAccountMenuEntry } from '@common/tabs/account-menu-entry';
import { raiseInternally } from '@main/shared/registration';
import { openAddAccountWindow } from '@main/shared/menus/account-items';
import { createOverlayView, type OverlayView } from '../overlays/overlay-view';
import { menuCard } from '../overlays/placement';
import type { TabWindowParts } from '../parts';
import { readAccounts } from '../read-accounts';
import { CLOSING_CLICK_MS } from './tab-menu';

export interface AccountMenu {
  readonly overlay: OverlayView;
  /** Below a point of the strip's page. */
  openAccountMenu(anchor: unknown): Promise<void>;
  /** Gives the focus back to the active tab. */
  closeAccountMenu(): void;
  dismiss(): void;
  selectAccount(accountUuid: string): void;
  openAccountInNewTab(accountUuid: string): void;
  handleAccountMenuAction(action: string): void;
  destroy(): void;
}

export function createAccountMenu(parts: TabWindowParts): AccountMenu {
  const { state, context } = parts;
  let shown: AccountMenuPayload | null = null;
  let requests = 0;
  /** A press on the button of the open menu has closed it; the click that follows asks for it again. */
  let leftAt = -Infinity;

  const overlay = createOverlayView(parts, {
    name: 'account-menu',
    computeBounds: () => parts.overlays.menuOverlayBounds(),
    cardIn: (page) => shown && menuCard(shown.anchor, page),
    onReady: sendMenu,
    onLeft() {
      closeAccountMenu();
      leftAt = Date.now();
    },
  });

  function sendMenu(): void {
    if (shown) overlay.send('account-menu-open', shown);
  }

  function dismiss(): void {
    requests++;
    overlay.detach();
    shown = null;
  }

  function closeAccountMenu(): void {
    if (!overlay.isOpen) return;
    dismiss();
    parts.focus.focusActiveTab();
  }

  /** The entry that was chosen; the menu closes with the choice. */
  function takeChoice(accountUuid: string) {
    const entry = shown?.accounts.find(({ uuid }) => uuid === accountUuid);
    closeAccountMenu();
    return entry;
  }

  return {
    overlay,

    async openAccountMenu(anchor) {
      const hasJustClosed = Date.now() - leftAt < CLOSING_CLICK_MS;
      leftAt = -Infinity;
      if (hasJustClosed) return;
      const request = ++requests;
      const accounts = await readAccounts(parts, 'account-menu: failed to load accounts', 'ERROR');
      if (request !== requests || !parts.window) return;
      parts.tabMenu.dismiss();
      parts.commandPalette.dismiss();
      shown = {
        theme: parts.overlays.overlayTheme(),
        currentAccountUuid: parts.accountChoice.chosenAccount(),
        anchor: parts.overlays.toMenuAnchor(anchor),
        accounts: accounts.map(toAccountMenuEntry),
      };
      if (!overlay.attach()) return;
      sendMenu();
      overlay.focusSoon();
    },
    closeAccountMenu,
    dismiss,

    selectAccount(accountUuid) {
      const entry = takeChoice(accountUuid);
      const isChosen = accountUuid === parts.accountChoice.chosenAccount();
      if (!accountUuid || isChosen || !parts.window) return;
      const data = { from: state.accountUuid, to: accountUuid };
      parts.log('INFO', 'account-menu: switching account', data);
      const accountName = entry?.name ?? 'Unknown account';
      parts.accountChoice.switchAccount({ accountUuid, accountName });
    },

    openAccountInNewTab(accountUuid) {
      const entry = takeChoice(accountUuid);
      if (!entry?.url || accountUuid === state.accountUuid) return;
      const { url, name: title } = entry;
      parts.log('INFO', 'account-menu: opening an account in a new tab', { accountUuid });
      context.tabStateManager.ensureAccountHome(accountUuid, { url, title });
      parts.sendToRenderer('tab-new-window', { url, accountUuid, pinned: true, title });
    },

    handleAccountMenuAction(action) {
      if (action === 'add') openAddAccountWindow();
      else if (action === 'manage') raiseInternally('open-manage-accounts-window');
    },
    destroy: () => overlay.destroy(),
  };
}
