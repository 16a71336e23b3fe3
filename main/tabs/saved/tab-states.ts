import type { SavedTab, TabState, TabType } from '@common/tabs/records';
import { isRecord } from '@common/values/is-record';
import { textOf } from '@common/values/text-of';

/** The saved tabs by account id. */
export type TabStates = Map<string, TabState>;

type Fields = Record<string, unknown>;

const textOrNull = (value: unknown): string | null => textOf(value) || null;
const idOf = (value: unknown): string | null =>
  typeof value === 'number' ? String(value) : textOrNull(value);

/** Takes what can be read of a state file; null when it holds something else altogether. */
export function readTabStates(value: unknown): TabStates | null {
  if (!isRecord(value)) return null;
  const entries = Object.entries(value).flatMap(([accountUuid, entry]) =>
    isRecord(entry) ? [[accountUuid, readTabState(entry)] as const] : [],
  );
  return new Map(entries);
}

function readTabState({ tabs, activeTabId, lastUpdated, pinSlots }: Fields): TabState {
  const slots = Object.entries(isRecord(pinSlots) ? pinSlots : {}).filter(
    (slot): slot is [string, number] => Number.isInteger(slot[1]),
  );
  return {
    tabs: Array.isArray(tabs) ? tabs.filter(isRecord).flatMap(readSavedTab) : [],
    activeTabId: idOf(activeTabId),
    lastUpdated: textOf(lastUpdated),
    ...(slots.length > 0 ? { pinSlots: Object.fromEntries(slots) } : {}),
  };
}

function readSavedTab(tab: Fields, order: number): SavedTab[] {
  const id = idOf(tab.id);
  if (id === null) return [];
  const customTitle = textOf(tab.customTitle);
  return [
    {
      id,
      url: textOf(tab.url),
      title: textOf(tab.title),
      isHomeTab: tab.isHomeTab === true,
      projectColor: textOrNull(tab.projectColor),
      type: typeOf(tab.type),
      accountUuid: textOrNull(tab.accountUuid),
      ...(tab.pinned === true ? { pinned: true } : {}),
      ...(customTitle ? { customTitle } : {}),
      order,
    },
  ];
}

function typeOf(type: unknown): TabType | null {
  return type === 'time-assistant' || type === 'external' ? type : null;
}
