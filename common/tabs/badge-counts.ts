import { badgeSourceOf } from '../settings/choices';
import type { BadgeSource } from '../settings/records';
import { counted } from '../values/counted';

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

/** Reads a console line of a page; null for every other line than a report of a count. */
export function parseBadgeCountMessage(
  message: unknown,
): { kind: BadgeCountKind; count: number } | null {
  if (typeof message !== 'string' || !message.startsWith(BADGE_COUNT_PREFIX)) return null;
  const report = message.slice(BADGE_COUNT_PREFIX.length);
  const [, name, digits] = /^([a-z]+):(\d{1,9})$/.exec(report) ?? [];
  const kind = BADGE_COUNT_KINDS.find((known) => known === name);
  return kind ? { kind, count: Number(digits) } : null;
}

/** 0 shows no number. A source that nobody knows counts as the default one. */
export function badgeCountFor(counts: UnreadCounts, source: unknown): number {
  const known = badgeSourceOf(source);
  if (known === 'none') return 0;
  const count = counts[known];
  return Number.isInteger(count) && count > 0 ? count : 0;
}

/** The count for screen readers. */
export function badgeDescription(count: number, source?: BadgeSource): string {
  if (count <= 0) return '';
  const noun = source === 'notifications' ? 'notification' : 'Inbox item';
  return counted(count, `unread ${noun}`);
}
