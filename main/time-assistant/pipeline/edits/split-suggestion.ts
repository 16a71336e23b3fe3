import { generateId } from '@common/time-assistant/recorded-time';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { SuggestedLogState, SuggestionSplit } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { AppBreakdownEntry } from '@common/time-assistant/records/work-blocks';
import { formatDurationMs } from '@common/time/minutes-text';

import { findSuggestion } from '../days';
import { sessionsByIds } from '../sessions-by-id';
import type { Place } from '../pipeline-data';
import type { EditParts } from './suggestion-edits';
import { takeOverState } from './take-over-state';

/** Makes two suggestions of one. The second exists only as what is stored of it. */
export async function splitSuggestion(
  { data, days }: EditParts,
  shownId: string,
  splitTime: number,
  { date, accountUuid }: Place,
): Promise<SuggestionSplit> {
  const place = { date, accountUuid };
  const found = await findSuggestion({ data, days }, shownId, place);
  const { date: day, timeline, current } = found;
  if (!current) throw new Error(`Suggestion ${shownId} not found`);
  const { id, startTime, endTime } = current;
  if (!(startTime < splitTime && splitTime < endTime)) {
    throw new Error('Split timestamp must be strictly between start and end');
  }

  await takeOverState(data, current, accountUuid);
  const sessions = sessionsByIds(timeline.sessions)(current);
  const isFirst = (session: ActivitySession): boolean => startsMostlyBefore(session, splitTime);
  const now = Date.now();
  const secondId = generateId(now);
  await data.upsertSuggestedLogState({
    id,
    accountUuid,
    date: day,
    status: current.status === 'logged' ? 'accepted' : current.status,
    ...carriedFrom(current),
    ...ownSpan(startTime, splitTime),
    ...activityOf(sessions.filter(isFirst)),
    rawEventIds: current.rawEventIds,
    userEditedTime: true,
    // A merged suggestion follows the time of its block. From now on this one has its own.
    mergedFromIds: [],
    editedAt: now,
  });
  await data.upsertSuggestedLogState({
    id: secondId,
    accountUuid,
    date: day,
    status: 'pending',
    ...carriedFrom(current),
    category: current.category,
    confidence: current.confidence,
    label: current.label ?? null,
    ...ownSpan(splitTime, endTime),
    ...activityOf(sessions.filter((session) => !isFirst(session))),
    workBlockIds: current.workBlockIds,
    rawEventIds: [],
    manualSuggestion: true,
    splitFromId: id,
    userEditedTime: true,
    createdAt: now,
  });
  days.invalidate(day, date);
  return { firstId: id, secondId };
}

/** A session that is under way belongs where more of it lies. */
const startsMostlyBefore = ({ startTime, endTime }: ActivitySession, time: number): boolean =>
  time - startTime >= endTime - time;

export const targetOf = (suggestion: SuggestedLog) => ({
  projectId: suggestion.projectId ?? null,
  projectName: suggestion.projectName ?? null,
  taskId: suggestion.taskId ?? null,
  taskName: suggestion.taskName ?? null,
  billable: suggestion.billable ?? null,
});

/** What both parts of something that is cut go on with. */
export const carriedFrom = (suggestion: SuggestedLog) => ({
  ...targetOf(suggestion),
  description: suggestion.description ?? '',
});

function ownSpan(startTime: number, endTime: number): Partial<SuggestedLogState> {
  const duration = endTime - startTime;
  return {
    startTime,
    endTime,
    duration,
    editedDuration: duration,
    originalStartTime: startTime,
    originalEndTime: endTime,
  };
}

const activityOf = (
  sessions: readonly ActivitySession[],
): { sessionIds: string[]; appBreakdown: AppBreakdownEntry[] } => ({
  sessionIds: sessions.map(({ id }) => id),
  appBreakdown: breakDownByName(sessions),
});

function breakDownByName(sessions: readonly ActivitySession[]): AppBreakdownEntry[] {
  const apps = new Map<string, { appId: string; duration: number }>();
  for (const { appName, appId, duration } of sessions) {
    const name = appName || 'Unknown';
    const app = apps.get(name) ?? { appId, duration: 0 };
    apps.set(name, app);
    app.duration += duration;
  }
  return [...apps]
    .map(([appName, app]) => ({
      appName,
      ...app,
      durationLabel: formatDurationMs(app.duration),
    }))
    .sort((one, other) => other.duration - one.duration);
}
