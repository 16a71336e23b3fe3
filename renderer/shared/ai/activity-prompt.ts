import type { RangeActivity } from '@common/time-assistant/records/activity';
import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import { formatPromptDuration, formatTimeRange } from '@common/time-assistant/recorded-time';
import { parseAILines } from '@common/ai/answer-lines';

const MOST_APPS = 10;
const MOST_TITLES = 10;
const MOST_LINES = 4;
const LONGEST_DESCRIPTION = 400;
/** A sentence that ends before it is too short to stand alone. */
const EARLIEST_END = 40;

/** What any prompt for a description of recorded work asks for. */
export const SUMMARY_RULES = `- Do NOT use first-person ("I", "me", "my") or second-person ("you"). Write impersonally — start with the action/task itself, e.g. "Worked on…", "Refactored…", "Investigated…", "Reviewed…".
- If a Ticket ID is given, cite it explicitly (e.g. "Reviewed PR #6645 for ticket ENG-123").
- If a Project / repo / task is given, mention it by name when it adds meaning.
- Use file names, branch names, PR numbers and similar concrete identifiers from the raw window titles where they reinforce what was being done — these are signal, not noise.
- Group related sub-activities (e.g. "researched X across Chrome and Thunderbird") instead of listing every app.
- If the breakdown shows meaningful interruptions or background meetings, you may briefly acknowledge them (e.g. "with a brief Slack interruption" or "while a Zoom call ran in the background"), but only if they materially shaped the block.
- Do NOT include timestamps, durations, bullet points, or a preamble like "Here is your summary".
- Output only the paragraph.`;

const INSTRUCTIONS = `You are helping write a concise time-log entry. Below is what a time tracker recorded on this computer during the logged time: the Lumivane task and project the time is logged to, when known, then the apps and window titles used, with how long each was used.

Write ONE or TWO short sentences (~30 words) in plain past-tense English describing the work.

Rules:
${SUMMARY_RULES}`;

interface LoggedActivity {
  startMs: number;
  endMs: number;
  taskName?: string | null;
  projectName?: string | null;
  sessions: RangeActivity['sessions'];
}

/** Asks for a description of what a time tracker saw. */
export function buildActivityPrompt(activity: LoggedActivity): string {
  const { startMs, endMs, taskName, projectName, sessions } = activity;
  const length = formatPromptDuration(endMs - startMs);
  return [
    INSTRUCTIONS,
    '',
    '---',
    '',
    `Logged time: ${formatTimeRange(startMs, endMs)} (${length})`,
    ...(taskName ? [`Lumivane task: ${taskName}`] : []),
    ...(projectName ? [`Lumivane project: ${projectName}`] : []),
    '',
    '## App / window breakdown',
    ...appsOf(sessions).flatMap(linesOf),
  ]
    .join('\n')
    .trim();
}

interface UsedApp {
  appName: string;
  duration: number;
  titles: Map<string, number>;
}

function appsOf(sessions: RangeActivity['sessions']): UsedApp[] {
  const apps = new Map<string, UsedApp>();
  for (const { appId, appName, windowTitle, urlBucket, duration } of sessions) {
    if (!appId || !(duration > 0)) continue;
    const app = apps.get(appId) ?? { appName, duration: 0, titles: new Map<string, number>() };
    apps.set(appId, app);
    app.duration += duration;
    const title = windowTitle || urlBucket;
    if (title) app.titles.set(title, (app.titles.get(title) ?? 0) + duration);
  }
  const longest = [...apps.values()].sort((one, other) => other.duration - one.duration);
  return longest.slice(0, MOST_APPS);
}

function linesOf({ appName, duration, titles }: UsedApp): string[] {
  const longest = [...titles].sort(([, one], [, other]) => other - one).slice(0, MOST_TITLES);
  return [
    `### ${friendlyAppName(appName)} — ${formatPromptDuration(duration)}`,
    ...longest.map(([title, spent]) => `- ${title} (${formatPromptDuration(spent)})`),
    '',
  ];
}

/** The answer as a description: one paragraph without label or quotes, at most 400 characters. */
export function descriptionIn(answer: string): string {
  const text = parseAILines(answer, { max: MOST_LINES })
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^(?:time[ -]log\s+)?(?:description|summary|entry)\s*:\s*/i, '')
    .replace(/^["“'](.*)["”']$/, '$1')
    .trim();
  if (text.length <= LONGEST_DESCRIPTION) return text;
  const start = text.slice(0, LONGEST_DESCRIPTION);
  const end = Math.max(...['. ', '! ', '? '].map((mark) => start.lastIndexOf(mark)));
  if (end > EARLIEST_END) return start.slice(0, end + 1);
  const lastBlank = start.lastIndexOf(' ');
  const words = lastBlank > 0 ? start.slice(0, lastBlank) : start;
  return `${words.replace(/[,;:\s]+$/, '')}…`;
}
