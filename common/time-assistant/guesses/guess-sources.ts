import { friendlyAppName } from '../catalogue/apps';
import { sessionDuration } from '../recorded-time';
import type { ActivitySession, GuessSources } from '../records';

const MOST_ITEMS = 8;

/** The windows that a suggestion's time was spent in, the longest first. */
export function summariseSources(
  sessions: readonly ActivitySession[],
  matchedTitles: readonly string[] = [],
  ruleMatchedTitles: readonly string[] = [],
): GuessSources {
  const items = new Map<string, GuessSources['items'][number]>();
  for (const session of sessions) {
    const ms = sessionDuration(session);
    if (ms <= 0) continue;
    const windowTitle = session.windowTitle || '';
    const appName = shownName(session);
    const key = `${appName}\n${windowTitle}`;
    const item = items.get(key);
    if (item) {
      item.ms += ms;
      item.urlBucket ??= session.urlBucket;
      continue;
    }
    items.set(key, {
      appName,
      windowTitle,
      urlBucket: session.urlBucket ?? null,
      ms,
      matched: matchedTitles.includes(windowTitle),
      ruleMatched: ruleMatchedTitles.includes(windowTitle),
    });
  }
  const longest = [...items.values()].sort((one, other) => other.ms - one.ms);
  return { items: longest.slice(0, MOST_ITEMS), more: Math.max(0, longest.length - MOST_ITEMS) };
}

const shownName = ({ appName, appId }: ActivitySession): string =>
  appName ? friendlyAppName(appName) : appId || 'Unknown app';
