import type { ClosedTabEntry } from './records';

export const CLOSED_TAB_LIMIT = 10;

/** Only pages of the web come back; the Time Assistant opens from its own menu. */
export function canReopenTab({
  isHomeTab,
  type,
  url,
}: Pick<ClosedTabEntry, 'type' | 'url'> & { isHomeTab: boolean }): boolean {
  return !isHomeTab && type !== 'time-assistant' && /^https?:/i.test(url);
}

/** The stack with the closed tab on top, when it can be reopened. */
export function pushClosedTab(
  stack: readonly ClosedTabEntry[],
  entry: ClosedTabEntry,
): ClosedTabEntry[] {
  return canReopenTab(entry) ? [...stack, entry].slice(-CLOSED_TAB_LIMIT) : [...stack];
}

/**
 * The newest closed tab that this strip may show, and the stack without it. Tabs of accounts that
 * are gone leave the stack; those of other accounts wait there until their strip is back.
 */
export function takeReopenableTab(
  stack: readonly ClosedTabEntry[],
  strip: { stripAccountUuid: string | null; accountExists: (accountUuid: string) => boolean },
): { entry: ClosedTabEntry | null; stack: ClosedTabEntry[] } {
  const left = stack.filter(({ accountUuid }) => !accountUuid || strip.accountExists(accountUuid));
  const entry = left.findLast(
    ({ pinned, accountUuid }) => pinned || !accountUuid || accountUuid === strip.stripAccountUuid,
  );
  return { entry: entry ?? null, stack: left.filter((one) => one !== entry) };
}
