import { timeByWindow } from '@common/time-assistant/guesses/windows';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type {
  ActivityLabel,
  AppBreakdownEntry,
  BackgroundSpan,
  Confidence,
  Interruption,
  WorkBlock,
} from '@common/time-assistant/records/work-blocks';
import { labelWorkBlock } from '@common/time-assistant/titles/activity-labeler';
import { formatDurationMs } from '@common/time/minutes-text';
import { counted } from '@common/values/counted';

import { AppTimes } from './app-weights';
import { detectBackgroundSpans } from './background-spans';

/** One or more sessions in time order. */
export type SessionRun = [ActivitySession, ...ActivitySession[]];

export const isRun = (sessions: ActivitySession[]): sessions is SessionRun => sessions.length > 0;

export const startOf = (run: SessionRun): number => run[0].startTime;
export const endOf = (run: SessionRun): number => (run.at(-1) ?? run[0]).endTime;
export const spanMs = (run: SessionRun): number => endOf(run) - startOf(run);

/** Everything that a block says about itself comes from its sessions. */
export function buildBlock(run: SessionRun, date: string, interruptionBelowMs: number): WorkBlock {
  const [first] = run;
  const duration = spanMs(run);
  const times = new AppTimes(run);
  const dominantAppId = times.dominant() ?? first.appId;
  const { label, category } = labelWorkBlock(windowsOf(run), dominantAppId);
  const interruptions = identifyInterruptions(run, dominantAppId, interruptionBelowMs);
  const confidenceScore = computeConfidence(run, duration, label);
  const backgroundSpans = detectBackgroundSpans(run);
  return {
    id: `wb-${date}-${first.rawEventIds[0] ?? first.id}`,
    startTime: startOf(run),
    endTime: endOf(run),
    duration,
    date,
    accountUuid: first.accountUuid,
    category,
    label,
    confidence: confidenceLevel(confidenceScore),
    confidenceScore,
    sessionIds: run.map(({ id }) => id),
    rawEventIds: run.flatMap(({ rawEventIds }) => rawEventIds),
    appBreakdown: buildAppBreakdown(run, times, backgroundSpans),
    interruptions,
    evidenceSummary: buildEvidence(run, interruptions, label),
    meetingSpan: backgroundSpans.find(({ type }) => type === 'meeting') ?? null,
    backgroundSpans,
    continuityId: run.find(({ continuityId }) => continuityId)?.continuityId ?? null,
    crossesMidnight: run.some(({ crossesMidnight }) => crossesMidnight),
  };
}

/** A window that came back a hundred times is read once. */
const windowsOf = (run: SessionRun) =>
  timeByWindow(run).map(({ ms, ...window }) => ({
    ...window,
    duration: ms,
    startTime: 0,
    endTime: ms,
  }));

function buildAppBreakdown(
  run: SessionRun,
  times: AppTimes,
  backgroundSpans: readonly BackgroundSpan[],
): AppBreakdownEntry[] {
  const names = new Map<string, string>();
  for (const { appId, appName } of run) if (!names.has(appId)) names.set(appId, appName);
  return times.ranked().map((appId) => {
    const duration = times.of(appId);
    const background = backgroundSpans.findLast((span) => span.appId === appId);
    return {
      appName: names.get(appId) ?? appId,
      appId,
      duration,
      durationLabel: formatDurationMs(duration),
      ...(background && {
        inferredDuration: background.duration,
        inferredLabel: formatDurationMs(background.duration),
        backgroundType: background.type,
      }),
    };
  });
}

/** Short looks at other apps than the one that the block is about. */
function identifyInterruptions(
  run: SessionRun,
  dominantAppId: string,
  belowMs: number,
): Interruption[] {
  return run
    .filter(({ appId, duration }) => appId !== dominantAppId && duration < belowMs)
    .map(({ appName, duration, windowTitle }) => ({ appName, duration, windowTitle }));
}

const countApps = (run: SessionRun): number => new Set(run.map(({ appId }) => appId)).size;

function computeConfidence(run: SessionRun, duration: number, label: ActivityLabel): number {
  let score = 0.5;
  if (duration > 1_800_000) score += 0.2;
  else if (duration > 600_000) score += 0.1;
  else if (duration < 120_000) score -= 0.2;
  if (label.source === 'ticket') score += 0.2;
  else if (label.source === 'project') score += 0.1;
  const apps = countApps(run);
  if (apps <= 2) score += 0.1;
  else if (apps > 5) score -= 0.1;
  score -= 0.2 * (run.filter(({ isTentative }) => isTentative).length / run.length);
  return Math.min(1, Math.max(0, score));
}

function confidenceLevel(score: number): Confidence {
  if (score >= 0.7) return 'high';
  return score >= 0.4 ? 'medium' : 'low';
}

function buildEvidence(
  run: SessionRun,
  interruptions: readonly Interruption[],
  { ticketId, projectName }: ActivityLabel,
): string {
  const parts: string[] = [];
  if (ticketId) parts.push(`Ticket: ${ticketId}`);
  if (projectName) parts.push(`Project: ${projectName}`);
  parts.push(`${counted(run.length, 'session')} across ${counted(countApps(run), 'app')}`);
  if (interruptions.length > 0) {
    const duration = interruptions.reduce((sum, interruption) => sum + interruption.duration, 0);
    parts.push(`${counted(interruptions.length, 'interruption')} (${formatDurationMs(duration)})`);
  }
  return parts.join(' | ');
}
