import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { AppBreakdownEntry, WorkBlock } from '@common/time-assistant/records/work-blocks';
import { getLocalDayBounds } from '@common/time/local-day';

const APPS = ['Visual Studio Code', 'Google Chrome', 'Slack', 'Terminal'];
const FIRST_HOUR = 6;
const HOURS = 17;

interface Amounts {
  sessions: number;
  /** Each with its suggestion. */
  blocks: number;
}

/** A day as the engine answers it, of any size: the same each time. */
export function makeDay(
  date: string,
  accountUuid: string,
  { sessions: count, blocks }: Amounts,
): DayTimeline {
  const start = getLocalDayBounds(date).dayStartTs + FIRST_HOUR * 3_600_000;
  const length = (HOURS * 3_600_000) / count;
  const common = { date, accountUuid, continuityId: null, crossesMidnight: false };
  const sessions = Array.from({ length: count }, (_, index): ActivitySession => {
    const appName = APPS[((index * 7) % 10) % APPS.length] ?? '';
    const appId = appName.toLowerCase().replaceAll(' ', '-');
    const windowTitle = `Ticket ${index % 400} – page ${index % 90}`;
    return {
      ...common,
      id: `sess-${index}`,
      startTime: start + index * length,
      endTime: start + (index + 1) * length,
      duration: length,
      appName,
      appId,
      windowTitle,
      urlBucket: null,
      pid: null,
      rawEventIds: [`${start + index}-a`, `${start + index}-b`],
      contextKey: `${appId}::${windowTitle.toLowerCase()}`,
      isTentative: index % 3 === 0,
      significance: 0.5,
      splitFromId: null,
    };
  });
  const workBlocks = Array.from({ length: blocks }, (_, index): WorkBlock => {
    const from = Math.floor((index * count) / blocks);
    const own = sessions.slice(from, Math.floor(((index + 1) * count) / blocks));
    const startTime = start + from * length;
    const duration = own.length * length;
    return {
      ...common,
      id: `wb-${date}-${index}`,
      startTime,
      endTime: startTime + duration,
      duration,
      category: 'coding',
      label: { title: `Piece of work ${index}`, source: 'keyword' },
      confidence: 'medium',
      confidenceScore: 0.5,
      sessionIds: own.map(({ id }) => id),
      rawEventIds: own.flatMap(({ rawEventIds }) => rawEventIds),
      appBreakdown: breakdownOf(own),
      interruptions: [],
      evidenceSummary: '',
      meetingSpan: null,
      backgroundSpans: [],
    };
  });
  const total = count * length;
  return {
    date,
    accountUuid,
    sessions,
    workBlocks,
    suggestedLogs: workBlocks.map(suggestionOf),
    appSummary: breakdownOf(sessions).map((app) => ({ ...app, sessionCount: 1 })),
    totalTrackedMs: total,
    totalWorkBlockMs: total,
    gaps: [],
  };
}

function breakdownOf(sessions: readonly ActivitySession[]): AppBreakdownEntry[] {
  const apps = new Map<string, AppBreakdownEntry>();
  for (const { appName, appId, duration } of sessions) {
    const app = apps.get(appId) ?? { appName, appId, duration: 0, durationLabel: '' };
    apps.set(appId, { ...app, duration: app.duration + duration });
  }
  return [...apps.values()].sort((one, other) => other.duration - one.duration);
}

function suggestionOf(block: WorkBlock, index: number): SuggestedLog {
  const { id, date, accountUuid, startTime, endTime, duration, category, label } = block;
  const { sessionIds, rawEventIds, appBreakdown, confidence, confidenceScore } = block;
  return {
    id: `sug-${id}`,
    description: `${label.title}, with some words about what was done`,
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
    status: index % 2 ? 'accepted' : 'pending',
    projectId: index % 2 ? 7 : null,
    projectName: index % 2 ? 'Website (Northwind)' : null,
    taskId: null,
    taskName: null,
    timeLogId: null,
  };
}
