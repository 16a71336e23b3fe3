import { DEFAULT_TAB_NAME_ORDER } from '../settings/choices';
import type { TabNameOrder } from '../settings/records';
import type { SavedTab } from './records';
import { isHomeTab } from './special-tabs';

/** Characters of a name that the user gives. */
export const TAB_NAME_MAX_LENGTH = 100;

/** Of a tab whose page has not told its title yet. */
export const LOADING_TITLE = 'Loading…';

type RenamableTab = Pick<SavedTab, 'id' | 'isHomeTab' | 'type'>;
type NamedTab = { customTitle?: string | null };

const SEPARATOR = ' - ';

/** Page titles run from the page to its project and site; a tab shows no more than tells it apart. */
export function tabDisplayTitle(
  title: string,
  accountName: string | null,
  isHome = false,
  order: TabNameOrder = DEFAULT_TAB_NAME_ORDER,
): string {
  if (isHome && title.trim() === accountName?.trim()) return title;
  const parts = title.split(SEPARATOR);
  const endsWithAccount =
    accountName && parts.at(-1)?.toLowerCase().includes(accountName.toLowerCase());
  if (parts.length > 1 && endsWithAccount) parts.pop();
  if (order !== 'page-first') parts.reverse();
  return parts.join(SEPARATOR);
}

/** The title, or where the page lies when it never told one. */
export function titleOrAddress({ title, url }: Pick<SavedTab, 'title' | 'url'>): string {
  if (title && title !== LOADING_TITLE) return title;
  return url.replace(/^https?:\/\/|\?[^#]*|\/$/g, '');
}

export function canRenameTab(tab: RenamableTab | null | undefined): boolean {
  return tab != null && tab.type !== 'time-assistant' && !isHomeTab(tab);
}

/** The name as it is kept; null when nothing is left of it. */
export function cleanTabName(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const name = value.replace(/\s+/g, ' ').trim().slice(0, TAB_NAME_MAX_LENGTH).trim();
  return name || null;
}

/** The name that the user typed; null, which leaves the page's title, when it is that title. */
export function customTitleFromInput(typed: unknown, pageTitle: string): string | null {
  const name = cleanTabName(typed);
  return name === cleanTabName(pageTitle) ? null : name;
}

export function tabLabel(
  tab: NamedTab & { title: string },
  accountName: string | null,
  isHome = false,
  order: TabNameOrder = DEFAULT_TAB_NAME_ORDER,
): string {
  return cleanTabName(tab.customTitle) ?? tabDisplayTitle(tab.title, accountName, isHome, order);
}

/** What a saved tab holds of the user's name for it: no field at all when there is none. */
export function savedTabName(tab: RenamableTab & NamedTab): { customTitle?: string } {
  const customTitle = canRenameTab(tab) ? cleanTabName(tab.customTitle) : null;
  return customTitle ? { customTitle } : {};
}
