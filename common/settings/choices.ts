import type { BadgeSource, TabNameOrder } from './records';

export const BADGE_SOURCES = ['inbox', 'notifications', 'none'] as const satisfies BadgeSource[];
export const DEFAULT_BADGE_SOURCE: BadgeSource = 'inbox';

/** Which unread count the app's icon shows. */
export function badgeSourceOf(value: unknown): BadgeSource {
  return BADGE_SOURCES.find((source) => source === value) ?? DEFAULT_BADGE_SOURCE;
}

export const TAB_NAME_ORDERS = ['project-first', 'page-first'] as const satisfies TabNameOrder[];
export const DEFAULT_TAB_NAME_ORDER: TabNameOrder = 'project-first';

export function tabNameOrderOf(value: unknown): TabNameOrder {
  return TAB_NAME_ORDERS.find((order) => order === value) ?? DEFAULT_TAB_NAME_ORDER;
}
