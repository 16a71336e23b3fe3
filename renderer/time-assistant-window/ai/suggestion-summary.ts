import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import { formatPromptDuration, formatTimeRange } from '@common/time-assistant/recorded-time';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { BackgroundSpan, WorkBlock } from '@common/time-assistant/records/work-blocks';
import { cleanDisplayTitle } from '@common/time-assistant/titles/display-title';
import { SUMMARY_RULES } from '@shared/ai/activity-prompt';

/** At least one of block and suggestion is given. */
export interface SummarisedWork {
  workBlock: WorkBlock | null;
  log: SuggestedLog | null;
  /** Of the block or suggestion; those of others are passed over. */
  sessions?: readonly ActivitySession[];
  appInfoMap?: Readonly<Record<string, AppInfo>>;
}

/** One app of a suggestion. */
export interface SuggestionAppRow {
  appName: string;
  appId: string;
  /** An image as a data URL. */
  icon: string | null;
  color: string | null;
  duration: number;
  /** By window title, longest first. */
  subItems: { title: string; rawTitle: string; duration: number }[];
}

/** A shorter data URL holds an empty picture. */
const SHORTEST_ICON = 500;

const INSTRUCTIONS = `You are helping write a concise time-log entry for a block of work. Below is structured context about the work block: any tickets, projects, or tasks that were detected or assigned, plus a raw breakdown of the apps, windows, and durations captured.

Write ONE short paragraph (2–3 sentences, ~40 words) in plain past-tense English describing the work.

Rules:
${SUMMARY_RULES}`;

export function suggestionAppBreakdown({
  workBlock,
  log,
  sessions = [],
  appInfoMap = {},
}: SummarisedWork): SuggestionAppRow[] {
  const breakdown = workBlock?.appBreakdown ?? log?.appBreakdown ?? [];
  const titlesByApp = timeByTitle(sessions, workBlock?.sessionIds ?? log?.sessionIds ?? []);
  return breakdown.map(({ appName, appId, duration }) => {
    const { icon = null, dominantColor = null } = appInfoMap[appName] ?? {};
    const titles = [...(titlesByApp.get(appId) ?? [])];
    return {
      appName: friendlyAppName(appName),
      appId,
      icon: icon && icon.length > SHORTEST_ICON ? icon : null,
      color: dominantColor,
      duration,
      subItems: titles
        .sort(([, one], [, other]) => other - one)
        .map(([rawTitle, spent]) => ({
          title: cleanDisplayTitle(rawTitle, appName),
          rawTitle,
          duration: spent,
        })),
    };
  });
}

/** By app, then by window title or, where there is none, by site. */
function timeByTitle(
  sessions: readonly ActivitySession[],
  ids: readonly string[],
): Map<string, Map<string, number>> {
  const wanted = new Set(ids);
  const apps = new Map<string, Map<string, number>>();
  for (const { id, appId, windowTitle, urlBucket, duration } of sessions) {
    const title = windowTitle || urlBucket;
    if (!wanted.has(id) || !appId || !title) continue;
    const titles = apps.get(appId) ?? new Map<string, number>();
    apps.set(appId, titles.set(title, (titles.get(title) ?? 0) + duration));
  }
  return apps;
}

/** Asks the AI to describe the work. */
export function buildSuggestionPrompt({
  fallbackTitle = 'Untitled',
  ...work
}: SummarisedWork & { fallbackTitle?: string }): string {
  const { workBlock, log } = work;
  return [
    INSTRUCTIONS,
    '',
    '---',
    '',
    `Work block: ${workBlock?.label.title || fallbackTitle}`,
    `Time: ${timeOf(work)}`,
    ...namedLine('Category', workBlock?.category ?? log?.category),
    ...namedLine('Detected ticket', workBlock?.label.ticketId || log?.ticketId),
    ...targetLines(work),
    '',
    '## App / window breakdown',
    ...suggestionAppBreakdown(work).flatMap(appLines),
    ...interruptionLines(workBlock),
    ...backgroundLines(workBlock),
  ]
    .join('\n')
    .trim();
}

const namedLine = (name: string, value: string | null | undefined): string[] =>
  value ? [`${name}: ${value}`] : [];

function timeOf({ workBlock, log }: SummarisedWork): string {
  const start = workBlock?.startTime ?? log?.startTime;
  const end = workBlock ? workBlock.startTime + workBlock.duration : log?.endTime;
  const duration = formatPromptDuration(workBlock?.duration ?? log?.duration ?? 0);
  return `${start && end ? formatTimeRange(start, end) : ''} (${duration})`;
}

/** What was recognised in the titles, then what the person chose. */
function targetLines({ workBlock, log }: SummarisedWork): string[] {
  const assigned = log?.projectId ? log.projectName : null;
  const detected = workBlock?.label.projectName || (log?.projectId ? null : log?.projectName);
  return [
    ...namedLine('Detected project / repo', detected === assigned ? null : detected),
    ...namedLine('Assigned Lumivane project', assigned),
    ...namedLine('Assigned Lumivane task', log?.taskId ? log.taskName : null),
  ];
}

const appLines = ({ appName, duration, subItems }: SuggestionAppRow): string[] => [
  `### ${appName} — ${formatPromptDuration(duration)}`,
  ...subItems.map(
    ({ rawTitle, title, duration: spent }) =>
      `- ${rawTitle || title} (${formatPromptDuration(spent)})`,
  ),
  '',
];

function interruptionLines(workBlock: WorkBlock | null): string[] {
  if (!workBlock?.interruptions.length) return [];
  const lines = workBlock.interruptions.map(({ appName, duration, windowTitle }) => {
    const title = windowTitle ? ` (${windowTitle})` : '';
    return `- ${appName}: ${formatPromptDuration(duration)}${title}`;
  });
  return ['## Interruptions during the block', ...lines, ''];
}

const BACKGROUND_KINDS: Record<BackgroundSpan['type'], string> = {
  meeting: 'meeting',
  ai: 'AI assistant',
};

function backgroundLines(workBlock: WorkBlock | null): string[] {
  if (!workBlock?.backgroundSpans.length) return [];
  const lines = workBlock.backgroundSpans.map(({ appName, type, duration, activeTime }) => {
    const active = activeTime ? `, ${formatPromptDuration(activeTime)} active` : '';
    const shown = formatPromptDuration(duration);
    return `- ${appName} (${BACKGROUND_KINDS[type]}): ${shown} on screen${active}`;
  });
  return ['## Background activity (running alongside the main work)', ...lines];
}
