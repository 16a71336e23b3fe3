import type { StripTab } from '@common/tabs/records';
import { tabsClosedByCloseOthers } from '@common/tabs/tab-menu';
import { canPinTab } from '@common/tabs/tab-pins';
import type { StripChannels } from './channels';
import type { TabClosing } from './closing';
import type { TabRenaming } from './renaming';
import { keptUrl } from './saved-tabs';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';
import type { TabList } from './tab-list';
import { isForeignTab } from './tab-owner';

interface Parts {
  channels: StripChannels;
  saving: StripSaving;
  list: TabList;
  closing: TabClosing;
  renaming: TabRenaming;
}

/** Runs what is chosen in a tab's menu. */
export function createTabMenuCommands(
  state: StripState,
  { channels, saving, list, closing, renaming }: Parts,
): (tabId: string, command: string) => void {
  function togglePin(tab: StripTab): void {
    if (!canPinTab(tab)) return;
    if (tab.pinned && isForeignTab(tab, state.stripAccountUuid)) {
      const { id, title, projectColor, customTitle, accountUuid } = tab;
      const returned = { id, url: keptUrl(tab), title, projectColor, customTitle, accountUuid };
      channels.send('tab-return-to-account', { tab: returned });
      list.removeTabLocally(id);
      return;
    }
    tab.pinned = !tab.pinned;
    channels.send('tab-set-pinned', { tabId: tab.id, pinned: tab.pinned });
    saving.saveTabStateNow();
  }

  function duplicate(tab: StripTab): void {
    const { id, title, projectColor, type, accountUuid, pinned, customTitle } = tab;
    list.addTab(keptUrl(tab), {
      title,
      projectColor,
      type,
      ownerAccountUuid: accountUuid,
      pinned,
      customTitle,
      allowDuplicate: true,
      insertAfterTabId: id,
    });
  }

  async function closeOthers(tab: StripTab): Promise<void> {
    const others = tabsClosedByCloseOthers(state.tabs, tab.id);
    // Else each one closed would show the next, and load its page.
    if (others.some(({ id }) => id === state.activeTabId)) list.switchTab(tab.id);
    // One after the other: each page that holds on is shown with its question.
    for (const { id } of others) await closing.closeTab(id);
  }

  function resetName(tab: StripTab): void {
    if (!tab.customTitle) return;
    tab.customTitle = null;
    saving.saveTabStateNow();
  }

  const commands = new Map<string, (tab: StripTab) => void>([
    ['toggle-pin', togglePin],
    ['rename', renaming.startRenamingTab],
    ['reset-name', resetName],
    ['reload', ({ id }) => channels.send('tab-reload', { tabId: id })],
    ['duplicate', duplicate],
    // The main process has loaded the link into it.
    ['paste-link', ({ id }) => list.switchTab(id)],
    ['close', ({ id }) => void closing.closeTab(id)],
    ['close-others', (tab) => void closeOthers(tab)],
  ]);

  return (tabId, command) => {
    const tab = findTab(state, tabId);
    if (tab) commands.get(command)?.(tab);
    else if (command === 'rename') renaming.startRenamingTab();
  };
}
