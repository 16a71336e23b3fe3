import { parseAIJson } from '@common/ai/answer-json';
import { CONFIDENCE_LABELS } from '@common/time-assistant/guesses/choose-guess';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import { isRecord } from '@common/values/is-record';
import type { TaskPick } from '../shared/records';
import { oneLine } from './window-titles';

export const AI_GUESS_LABEL = CONFIDENCE_LABELS.ai;

/** A task that the AI can choose from. */
export interface TaskCandidate {
  id: string;
  name: string;
  /** With its company. */
  project: string;
  projectId: string;
}

const MOST_CANDIDATES = 40;
const MOST_PICKS = 3;
const LONGEST_TASK = 80;
const LONGEST_PROJECT = 50;
const LONGEST_REASON = 140;
/** The site's AI takes 5000 characters. */
const LONGEST_PROMPT = 4900;

const INSTRUCTIONS = `Match a block of computer work to the Lumivane task that it was most likely for.
Below are the window titles of the block and a list of the person's tasks.
Pick up to ${MOST_PICKS} tasks from the list, best first, and only when the titles clearly point to them. Use only ids from the list; pick none when no task clearly fits.
Answer with JSON only, no other text:
{"picks":[{"id":"<task id from the list>","reason":"<one short line saying which titles point to it>"}]}
or {"picks":[]} when none fits.`;

/** Null when there is nothing to match. `sent` are the tasks that the prompt has room for. */
export function buildSuggestTaskPrompt({
  titleLines,
  candidates,
}: {
  titleLines: readonly string[];
  candidates: readonly TaskCandidate[];
}): { prompt: string; sent: TaskCandidate[] } | null {
  if (titleLines.length === 0) return null;
  const sent = new Map<string, TaskCandidate>();
  let prompt = [
    INSTRUCTIONS,
    '',
    'Window titles (time · app · title):',
    ...titleLines,
    '',
    'Tasks (id | task | project):',
  ].join('\n');
  for (const candidate of candidates) {
    const id = candidate.id.trim();
    const name = oneLine(candidate.name);
    if (!/^\d+$/.test(id) || !name || sent.has(id)) continue;
    const project = oneLine(candidate.project);
    const shown = [id, name.slice(0, LONGEST_TASK), project.slice(0, LONGEST_PROJECT) || '-'];
    const longer = `${prompt}\n${shown.join(' | ')}`;
    if (sent.size === MOST_CANDIDATES || longer.length > LONGEST_PROMPT) break;
    prompt = longer;
    sent.set(id, { ...candidate, id, name, project });
  }
  return sent.size > 0 ? { prompt, sent: [...sent.values()] } : null;
}

const SAYS_NONE = /^\W*(?:none|no task|nothing)\b/i;

/** The tasks that the AI picked, best first. `ok`: the answer can be used, also when it picks none. */
export function parseSuggestTaskAnswer(
  answer: string,
  sent: readonly TaskCandidate[],
): { ok: boolean; picks: TaskPick[] } {
  const found: unknown = parseAIJson(answer, (value) => pickListIn(value) !== null);
  const entries = pickListIn(found);
  if (!entries) return { ok: SAYS_NONE.test(answer.trim()), picks: [] };
  const left = new Map(sent.map((candidate) => [candidate.id, candidate]));
  const picks: TaskPick[] = [];
  for (const entry of entries) {
    const { id, reason } = isRecord(entry) ? entry : { id: entry, reason: '' };
    const task = left.get(textOf(id).replace(/^#/, '').trim());
    if (!task || picks.length === MOST_PICKS) continue;
    left.delete(task.id);
    picks.push({
      taskId: task.id,
      taskName: task.name,
      projectId: task.projectId || null,
      projectName: task.project,
      reason: oneLine(textOf(reason), LONGEST_REASON) || 'Fits the window titles',
    });
  }
  return { ok: picks.length > 0 || entries.length === 0, picks };
}

function pickListIn(value: unknown): unknown[] | null {
  const list = isRecord(value) ? value.picks : value;
  return Array.isArray(list) ? list : null;
}

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';

export function aiGuessFrom(pick: TaskPick | null | undefined): ProjectGuess | null {
  if (!pick?.projectId) return null;
  const { projectId, projectName, taskId, taskName, reason } = pick;
  return {
    source: 'ai',
    projectId,
    projectName: projectName || null,
    taskId: taskId || null,
    taskName: taskName || null,
    reason,
    confidence: 'ai',
    confidenceLabel: AI_GUESS_LABEL,
  };
}
