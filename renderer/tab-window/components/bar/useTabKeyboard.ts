import type { StripTab } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { focusedTabIndexAfterKey, tabsInStripOrder } from '@common/tabs/strip-order';
import { canRenameTab } from '@common/tabs/tab-names';
import { useAccountStore } from '@shared/accounts/account-store';
import { computed, nextTick, ref, watch, type Ref } from 'vue';
import type { TabStrip } from '../../strip/useTabStrip';

/** How the name field of a tab was left. */
export interface EndedRenaming {
  /** Null leaves the name as it is. */
  value: string | null;
  endedBy: 'keyboard' | 'blur';
  /** The tab's name without one of the user's. */
  pageTitle: string;
}

/** The tabs as one stop of the Tab key, with keys of their own. */
export function useTabKeyboard(
  strip: TabStrip,
  { list, activate }: { list: Ref<HTMLElement | null>; activate: (tab: StripTab) => void },
) {
  const { tabs, activeTabId } = strip;
  const focusedTabId = ref<string | null>(null);
  /** The keyboard goes back to the tab whose rename it began. */
  let renamedByKeyId: string | null = null;

  const focusableTabId = computed(() =>
    tabs.value.some(({ id }) => id === focusedTabId.value) ? focusedTabId.value : activeTabId.value,
  );
  watch(activeTabId, () => (focusedTabId.value = null));
  const accounts = useAccountStore();
  // Whoever goes to another tab or account has done with the name, and types there: its page hears of
  // it later.
  watch(
    [activeTabId, () => accounts.currentAccount?.uuid],
    () => list.value?.querySelector('input')?.blur(),
    { flush: 'sync' },
  );

  function elementOf(tabId: string): HTMLElement | undefined {
    const elements = list.value?.querySelectorAll<HTMLElement>('[data-tab-id]') ?? [];
    return [...elements].find(({ dataset }) => dataset.tabId === tabId);
  }

  function focusTab(tabId: string): void {
    const element = elementOf(tabId);
    element?.focus();
    element?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  async function closeByKey(tab: StripTab, inOrder: StripTab[], place: number): Promise<void> {
    if (isHomeTab(tab) || tabs.value.length < 2) return;
    const wasActive = tab.id === activeTabId.value;
    const neighbour = inOrder[place + 1] ?? inOrder[place - 1];
    await strip.closeTab(tab.id);
    await nextTick();
    // It stays when its user keeps its page, who has the keyboard there.
    if (tabs.value.some(({ id }) => id === tab.id)) return;
    const next = wasActive ? activeTabId.value : neighbour?.id;
    if (next) focusTab(next);
  }

  function renameByKey(tab: StripTab): void {
    if (!canRenameTab(tab)) return;
    renamedByKeyId = tab.id;
    strip.startRenamingTab(tab);
  }

  function openMenuByKey(tab: StripTab): void {
    const box = elementOf(tab.id)?.getBoundingClientRect();
    if (box) strip.openTabMenu(tab, { x: box.left, y: box.bottom });
  }

  function onTabListKeydown(event: KeyboardEvent): void {
    const { key, target, ctrlKey, metaKey, altKey, shiftKey } = event;
    const isTab = target instanceof HTMLElement && target.role === 'tab';
    if (!isTab || ctrlKey || metaKey || altKey) return;
    const inOrder = tabsInStripOrder(tabs.value);
    const place = inOrder.findIndex(({ id }) => id === target.dataset.tabId);
    const tab = inOrder[place];
    if (!tab) return;

    const neighbour = inOrder[focusedTabIndexAfterKey(key, place, inOrder.length)];
    if (neighbour) focusTab(neighbour.id);
    else if (key === 'Enter' || key === ' ') activate(tab);
    else if (key === 'Delete') void closeByKey(tab, inOrder, place);
    else if (key === 'F2') renameByKey(tab);
    else if (key === 'ContextMenu' || (key === 'F10' && shiftKey)) openMenuByKey(tab);
    else return;
    event.preventDefault();
  }

  async function finishRenaming(
    tab: StripTab,
    { value, endedBy, pageTitle }: EndedRenaming,
  ): Promise<void> {
    const isFromKey = renamedByKeyId === tab.id;
    renamedByKeyId = null;
    const focusPage = endedBy === 'keyboard' && !isFromKey;
    strip.finishRenamingTab(tab.id, value, pageTitle, { focusPage });
    if (endedBy === 'blur') return;
    await nextTick();
    focusTab(tab.id);
  }

  return {
    focusableTabId,
    noteFocus: (tabId: string) => (focusedTabId.value = tabId),
    onTabListKeydown,
    finishRenaming,
  };
}
