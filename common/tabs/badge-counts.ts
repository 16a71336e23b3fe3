import type { BadgeSource } from '../settings/records';

/*
 * The unread counts of a site's pages, of which the app's icon shows one.
 */

export const BADGE_COUNT_KINDS = ['inbox', 'notifications'] as const;
export type BadgeCountKind = (typeof BADGE_COUNT_KINDS)[number];
export type UnreadCounts = Record<BadgeCountKind, number>;

export const BADGE_SOURCE_OPTIONS: readonly { value: BadgeSource; label: string }[] = [
  { value: 'inbox', label: 'Unread Inbox items' },
  { value: 'notifications', label: 'Unread notifications' },
  { value: 'none', label: 'No number' },
];

/** Begins the console lines by which pages report their counts. */
export const BADGE_COUNT_PREFIX = '__LV_BADGE_COUNT__:';

/** Reads what follows the prefix, such as "inbox:7". */
export function parseBadgeCountMessage(
  report: string,
): { kind: BadgeCountKind; count: number } | null {
  const [, name, digits] = /^([a-z]+):(\d{1,9})$/.exec(report) ?? [];
  const kind = BADGE_COUNT_KINDS.find((known) => known === name);
  return kind ? { kind, count: Number(digits) } : null;
}

/** 0 shows no number. */
export function badgeCountFor(counts: UnreadCounts, source: BadgeSource): number {
  return source === 'none' ? 0 : counts[source];
}

/** The count for screen readers. */
export function badgeDescription(count: number, source?: BadgeSource): string {
  if (count <= 0) return '';
  const noun = source === 'notifications' ? 'notification' : 'Inbox item';
  return `${count} unread ${noun}${count === 1 ? '' : 's'}`;
}
