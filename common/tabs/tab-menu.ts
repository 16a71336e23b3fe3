import type { StripTab, TabMenuItem } from './records';
import { isHomeTab } from './special-tabs';
import { canRenameTab } from './tab-names';
import { canPinTab } from './tab-pins';

type MenuTab = Pick<StripTab, 'id' | 'isHomeTab' | 'type' | 'pinned' | 'customTitle'>;

/** What "Close others" in a tab's menu closes: neither the Home tab nor what all accounts keep. */
export function tabsClosedByCloseOthers<Tab extends MenuTab>(
  tabs: readonly Tab[],
  tabId: string,
): Tab[] {
  return tabs.filter((tab) => tab.id !== tabId && !isHomeTab(tab) && !tab.pinned);
}

/** The menu of one tab of the strip. */
export function buildTabMenuItems(tab: MenuTab, tabs: readonly MenuTab[]): TabMenuItem[] {
  const items: TabMenuItem[] = [];
  const add = (id: string, label: string, more: Partial<TabMenuItem> = {}): void =>
    void items.push({ id, label, icon: id, ...more });

  if (canPinTab(tab)) {
    if (tab.pinned) add('toggle-pin', 'Stop keeping in all accounts', { icon: 'unpin' });
    else add('toggle-pin', 'Keep in all accounts', { icon: 'pin' });
  }
  if (canRenameTab(tab)) {
    add('rename', 'Rename…');
    if (tab.customTitle) add('reset-name', 'Use page title');
  }
  add('reload', 'Reload', items.length > 0 ? { separatorBefore: true } : {});
  if (tab.type !== 'time-assistant') add('duplicate', 'Duplicate');
  if (!tab.type) add('paste-link', 'Paste link');
  const isHome = isHomeTab(tab);
  if (!isHome) add('close', 'Close', { separatorBefore: true });
  add('close-others', 'Close others', {
    ...(isHome ? { separatorBefore: true } : {}),
    ...(tabsClosedByCloseOthers(tabs, tab.id).length === 0 ? { disabled: true } : {}),
  });
  return items;
}
