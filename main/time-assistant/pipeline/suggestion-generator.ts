import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import { timeByWindow } from '@common/time-assistant/guesses/windows';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { cleanDisplayTitle } from '@common/time-assistant/titles/display-title';

import { sessionsByIds } from './sessions-by-id';

/** Nobody logs less on its own. */
export const SHORTEST_MS = 300_000;
const MOST_TITLES = 4;
const MOST_APPS = 3;

/** Proposes a time log for each work block that is long enough, or was before somebody cut it. */
export function generateSuggestions(
  blocks: readonly WorkBlock[],
  sessions: readonly ActivitySession[],
  cuts: readonly number[],
): SuggestedLog[] {
  const sessionsOf = sessionsByIds(sessions);
  const isCutFrom = (block: WorkBlock, neighbour: WorkBlock | undefined): boolean => {
    if (!neighbour || block.duration + neighbour.duration < SHORTEST_MS) return false;
    const from = Math.min(block.endTime, neighbour.endTime);
    const to = Math.max(block.startTime, neighbour.startTime);
    return cuts.some((time) => from <= time && time <= to);
  };
  return blocks
    .filter(
      (block, index) =>
        block.duration >= SHORTEST_MS ||
        isCutFrom(block, blocks[index - 1]) ||
        isCutFrom(block, blocks[index + 1]),
    )
    .map((block) => suggestionFor(block, sessionsOf(block)))
    .sort((one, other) => one.startTime - other.startTime);
}

function suggestionFor(block: WorkBlock, sessions: readonly ActivitySession[]): SuggestedLog {
  const { id, startTime, endTime, duration, date, accountUuid, category } = block;
  const { confidence, confidenceScore, appBreakdown, sessionIds, rawEventIds } = block;
  return {
    id: `sug-${id}`,
    description: describeWork(block, sessions),
    startTime,
    endTime,
    duration,
    editedDuration: null,
    date,
    accountUuid,
    category,
    confidence,
    confidenceScore,
    appBreakdown,
    workBlockIds: [id],
    sessionIds,
    rawEventIds,
    status: 'pending',
    projectId: null,
    projectName: null,
    taskId: null,
    taskName: null,
    timeLogId: null,
  };
}

/** Editors mark a file that isn't saved yet. */
const UNSAVED = /^[●•*]\s*(?=[^\s*])/;

/** What was looked at longest, or else the apps. */
function describeWork({ appBreakdown }: WorkBlock, sessions: readonly ActivitySession[]): string {
  const times = new Map<string, number>();
  for (const { windowTitle, urlBucket, appName, appId, ms } of timeByWindow(sessions)) {
    const shown = cleanDisplayTitle(windowTitle || urlBucket, appName, appId, urlBucket);
    const title = withoutAppName(shown.replace(UNSAVED, ''), appName);
    if (title) times.set(title, (times.get(title) ?? 0) + ms);
  }
  if (times.size === 0) {
    const apps = appBreakdown.slice(0, MOST_APPS).map(({ appName }) => friendlyAppName(appName));
    return apps.filter(Boolean).join(', ');
  }
  const longestFirst = [...times].sort(([, one], [, other]) => other - one);
  return longestFirst
    .slice(0, MOST_TITLES)
    .map(([title]) => title)
    .join(', ');
}

/** Many programs end their titles with a longer or shorter name than the system has for them. */
function withoutAppName(title: string, appName: string): string {
  const [, rest, ending = ''] = /^(.+)\s[-–—]\s([^-–—]+)$/.exec(title) ?? [];
  return rest && ownName(ending) === ownName(friendlyAppName(appName)) ? rest : title;
}

/** "Mozilla Firefox" is "firefox"; Edge hides a mark without a width behind its maker's name. */
const ownName = (appName: string): string =>
  appName
    .replace('\u200b', '')
    .replace(/^(?:google|microsoft|mozilla) /i, '')
    .toLowerCase();
