import type { AccountRecord } from '@common/accounts/records';
import type { SavedTab, TabState } from '@common/tabs/records';
import { writeFileSync } from 'node:fs';
import path from 'node:path';

interface Tabs {
  /** Beside the account's Home tab. */
  tabs: (Pick<SavedTab, 'id' | 'url'> & Partial<SavedTab>)[];
  activeTabId?: string;
}

/** Writes the tabs that an earlier run would have left open, into a home that has its accounts. */
export function writeSavedTabs(
  home: string,
  { uuid: accountUuid, account }: AccountRecord,
  { tabs, activeTabId = 'home' }: Tabs,
): void {
  const { url, name: title } = account.installation;
  const state: TabState = {
    tabs: [{ id: 'home', url, title, isHomeTab: true }, ...tabs].map((tab, order) => ({
      title: tab.id,
      isHomeTab: false,
      projectColor: null,
      type: null,
      accountUuid,
      ...tab,
      order,
    })),
    activeTabId,
    lastUpdated: new Date().toISOString(),
  };
  const file = path.join(home, '.config/Lumivane Desktop/tab-state.json');
  writeFileSync(file, JSON.stringify({ [accountUuid]: state }));
}
