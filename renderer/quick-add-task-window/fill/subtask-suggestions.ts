import { parseAILines, stripSubtaskTriggers } from '@common/ai/answer-lines';
import { cutText } from '@common/values/cut-text';
import { plainDescription } from './plain-description';

const MOST_SUGGESTIONS = 12;
/** Many of them may repeat what is there. */
const MOST_LINES = 36;

interface DescribedTask {
  name: string;
  projectName: string;
  /** Markdown. */
  description: string;
}

export function buildSubtasksPrompt({ name, projectName, description }: DescribedTask): string {
  const project = cutText(projectName, 150);
  const details = cutText(plainDescription(description), 1500);
  return [
    'Suggest up to 12 subtasks for the task below. Reply with one short imperative subtask per line (for example "Draft the outline"). No numbering, bullets, headings or explanations, and do not repeat the task name. Use only the details below.',
    '',
    `Task: ${cutText(name, 300)}`,
    ...(project ? [`Project: ${project}`] : []),
    ...(details ? [`Description: ${details}`] : []),
  ].join('\n');
}

/** The answer's subtasks that the task doesn't have yet. */
export function newSubtasksIn(answer: string, existing: readonly string[]): string[] {
  const known = new Set(existing.map((text) => text.trim().toLocaleLowerCase()));
  const found: string[] = [];
  for (const line of parseAILines(answer, { max: MOST_LINES }).map(stripSubtaskTriggers)) {
    const key = line.toLocaleLowerCase();
    if (!line || known.has(key)) continue;
    known.add(key);
    found.push(line);
    if (found.length === MOST_SUGGESTIONS) break;
  }
  return found;
}
