import type { SavedTab } from './records';
import { isHomeTab } from './special-tabs';

type PlacedTab = Pick<SavedTab, 'id' | 'isHomeTab'> & { pinned?: boolean };

/** The tab that the strip draws first, at a fixed width: Home, else the first that isn't pinned. */
export function leadTabOf<Tab extends PlacedTab>(tabs: readonly Tab[]): Tab | undefined {
  return tabs.find(isHomeTab) ?? tabs.find(({ pinned }) => !pinned);
}

/** The order in which the strip shows its tabs and in which the keyboard walks them. */
export function tabsInStripOrder<Tab extends PlacedTab>(tabs: readonly Tab[]): Tab[] {
  const lead = leadTabOf(tabs);
  return lead ? [lead, ...tabs.filter((tab) => tab !== lead)] : [...tabs];
}

/** The tab that a key command shows; null when it is the shown one, or there is none. */
export function tabToActivate<Tab>(
  tabs: readonly Tab[],
  active: Tab | null,
  { command, index = -1 }: { command: string; index?: number },
): Tab | null {
  const place = active === null ? -1 : tabs.indexOf(active);
  const last = tabs.length - 1;
  const places: Record<string, number> = {
    'next-tab': (place + 1) % tabs.length,
    'previous-tab': place > 0 ? place - 1 : last,
    'go-to-tab': index,
    'last-tab': last,
  };
  const target = tabs[places[command] ?? -1] ?? null;
  return target === active ? null : target;
}

/** Where an arrow key, Home or End takes the keyboard's focus among the tabs; -1 for other keys. */
export function focusedTabIndexAfterKey(key: string, index: number, count: number): number {
  const last = count - 1;
  const places: Record<string, number> = {
    ArrowRight: Math.min(index + 1, last),
    ArrowLeft: Math.max(index - 1, 0),
    Home: 0,
    End: last,
  };
  return count > 0 ? (places[key] ?? -1) : -1;
}
