import type { StripTab } from '@common/tabs/records';
import { canRenameTab, customTitleFromInput } from '@common/tabs/tab-names';
import { watch } from 'vue';
import type { StripChannels } from './channels';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';

export interface TabRenaming {
  /** Without a tab it only gives back the keyboard, which the tab menu took for a rename. */
  startRenamingTab(tab?: StripTab): void;
  /**
   * Ends the rename of the tab. A null value leaves the name as it is; the page's title, or nothing,
   * as the value takes the user's name away. The page gets the keyboard unless it is refused.
   */
  finishRenamingTab(
    tabId: string,
    value: string | null,
    pageTitle: string,
    options?: { focusPage?: boolean },
  ): void;
}

export function createTabRenaming(
  state: StripState,
  { channels, saving }: { channels: StripChannels; saving: StripSaving },
): TabRenaming {
  watch(
    () => state.renamingTabId !== null && !findTab(state, state.renamingTabId),
    (isGone) => {
      if (!isGone) return;
      state.renamingTabId = null;
      channels.send('tab-rename-editing', { editing: false });
    },
  );

  return {
    startRenamingTab(tab) {
      if (tab && canRenameTab(tab)) {
        state.renamingTabId = tab.id;
        channels.send('tab-rename-editing', { editing: true });
      } else if (state.renamingTabId === null) {
        channels.send('tab-rename-editing', { editing: false });
      }
    },

    finishRenamingTab(tabId, value, pageTitle, { focusPage = true } = {}) {
      if (tabId !== state.renamingTabId) return;
      state.renamingTabId = null;
      channels.send('tab-rename-editing', { editing: false, focusPage });
      const tab = findTab(state, tabId);
      if (!tab || value === null) return;
      const customTitle = customTitleFromInput(value, pageTitle);
      if (customTitle === tab.customTitle) return;
      tab.customTitle = customTitle;
      saving.saveTabStateNow();
    },
  };
}
