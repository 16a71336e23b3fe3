import { friendlyAppName } from '../catalogue/apps';
import type { ActivitySession } from '../records/activity';
import type { GuessSources } from '../records/guesses';
import { timeByWindow } from './windows';

const MOST_ITEMS = 8;

/** The windows that a suggestion's time was spent in, the longest first. */
export function summariseSources(
  sessions: readonly ActivitySession[],
  matchedTitles: readonly string[] = [],
  ruleMatchedTitles: readonly string[] = [],
): GuessSources {
  const items = new Map<string, GuessSources['items'][number]>();
  for (const { ms, urlBucket, ...window } of timeByWindow(sessions)) {
    const windowTitle = window.windowTitle || '';
    const appName = shownName(window);
    const key = `${appName}\n${windowTitle}`;
    const item = items.get(key);
    if (item) {
      item.ms += ms;
      item.urlBucket ??= urlBucket;
      continue;
    }
    const matched = matchedTitles.includes(windowTitle);
    const ruleMatched = ruleMatchedTitles.includes(windowTitle);
    items.set(key, { appName, windowTitle, urlBucket, ms, matched, ruleMatched });
  }
  const longest = [...items.values()].sort((one, other) => other.ms - one.ms);
  return { items: longest.slice(0, MOST_ITEMS), more: Math.max(0, longest.length - MOST_ITEMS) };
}

const shownName = ({ appName, appId }: Pick<ActivitySession, 'appName' | 'appId'>): string =>
  appName ? friendlyAppName(appName) : appId || 'Unknown app';
