import { siteNameOf } from '@common/accounts/names';
import type { StripTab, TabType } from '@common/tabs/records';
import { tabsInStripOrder, tabToActivate } from '@common/tabs/strip-order';
import type { TimerStartResult } from '@common/timers/records';
import { startTimerToast } from '@common/timers/timer-target';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import type { StripChannels } from './channels';
import type { TabClosing } from './closing';
import { keptUrl } from './saved-tabs';
import { activeTabOf, findTab, type StripState } from './state';
import type { TabList } from './tab-list';

const TIMER_TOAST_MS = 4000;

interface Parts {
  channels: StripChannels;
  list: TabList;
  closing: TabClosing;
  createNewTab(): void;
  copyActiveTabUrl(): void;
  runTabMenuCommand(tabId: string, command: string): void;
}

interface RequestedTab {
  url: string;
  type?: TabType | null;
  accountUuid?: string | null;
  pinned?: boolean;
  title?: string;
}

/** Does what menus, keys, the palette and the tabs' pages ask for through the main process. */
export function followCommands(state: StripState, parts: Parts): (() => void)[] {
  const { channels, list, closing, createNewTab } = parts;
  const accounts = useAccountStore();

  function openRequestedTab({ url, type, accountUuid, pinned, title }: RequestedTab): void {
    const owner = accountUuid || state.stripAccountUuid;
    // A site may go on from its root at once.
    const isSame = (tab: StripTab) =>
      tab.pinned && keptUrl(tab) === url && tab.accountUuid === owner;
    const kept = pinned && state.tabs.find(isSame);
    if (kept) {
      list.switchTab(kept.id);
      return;
    }
    list.addTab(url, {
      title,
      type,
      ownerAccountUuid: accountUuid,
      pinned,
      allowDuplicate: true,
      insertAfterActive: true,
    });
  }

  /** Somebody comes from the page, whose tab is the active one. */
  function focusTabs(): void {
    document.querySelector<HTMLElement>('[role=tab][aria-selected=true]')?.focus();
  }

  function runKeyCommand(key: { command: string; index?: number }): void {
    if (key.command === 'focus-tabs') return focusTabs();
    if (key.command === 'new-tab') return createNewTab();
    if (key.command === 'close-tab') return void closing.closeTab(state.activeTabId);
    if (key.command === 'reopen-closed-tab') return closing.reopenClosedTab();
    const target = tabToActivate(tabsInStripOrder(state.tabs), activeTabOf(state) ?? null, key);
    if (target) list.switchTab(target.id);
  }

  function openCommandPalette(): void {
    channels.send('command-palette-request-open', {
      activeTabId: state.activeTabId,
      canReopenClosedTab: closing.canReopenClosedTab(),
      tabs: tabsInStripOrder(state.tabs).map(
        ({ id, title, customTitle, accountUuid, type, pinned, isHomeTab }) => ({
          id,
          title,
          customTitle,
          accountUuid,
          type,
          pinned,
          isHomeTab,
        }),
      ),
    });
  }

  function tellTimerStart(result: TimerStartResult): void {
    const nameOf = (accountUuid: string) => {
      const account = accounts.accounts.find(({ uuid }) => uuid === accountUuid);
      return (account && siteNameOf(account)) || null;
    };
    const toast = startTimerToast(result, nameOf);
    if (toast) useToasts().showToast({ ...toast, duration: TIMER_TOAST_MS });
  }

  return [
    channels.on('tab-new-window', (_sender, tab) => openRequestedTab(tab)),
    channels.on('open-time-assistant-tab', () => void list.openTimeAssistantTab()),
    channels.on('tab-activate-requested', (_sender, { tabId }) => {
      if (findTab(state, tabId)) list.switchTab(tabId);
    }),
    channels.on('close-active-tab', () => void closing.closeTab(state.activeTabId)),
    channels.on('tab-close-after-download', (_sender, { tabId }) => closing.endTab(tabId)),
    channels.on('tab-menu-command', (_sender, { tabId, command }) =>
      parts.runTabMenuCommand(tabId, command),
    ),
    channels.on('options-menu-command', (_sender, { command }) => {
      if (command === 'copy-link') parts.copyActiveTabUrl();
    }),
    channels.on('tab-key-command', (_sender, key) => runKeyCommand(key)),
    channels.on('command-palette-collect', openCommandPalette),
    channels.on('command-palette-command', (_sender, { command }) => {
      if (command === 'new-tab') createNewTab();
    }),
    channels.on('start-timer-for-tab-result', (_sender, result) => tellTimerStart(result)),
  ];
}
