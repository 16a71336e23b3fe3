import { parseAILines, stripSubtaskTriggers } from '@common/ai/answer-lines';
import type { QuickAddDraft } from '@common/tasks/records';

export const NOTEPAD_TASKS_MAX_CHARS = 4000;
export const NOTEPAD_TASKS_MAX_ITEMS = 50;
const MAX_TASK_NAME_CHARS = 255;
/** Nobody reads on in a longer one, and a page can't show one of some megabytes. */
const MAX_ITEM_CHARS = 2000;

interface PickedText {
  text: string;
  source: 'selection' | 'note';
  truncated: boolean;
}

/** What is sent: the selection, else the whole note, cut where a line or a word ends. */
export function pickNoteText(
  selected: string,
  note: string,
  limit = NOTEPAD_TASKS_MAX_CHARS,
): PickedText {
  const selection = selected.trim();
  const source = selection ? 'selection' : 'note';
  const text = selection || note.trim();
  if (text.length <= limit) return { text, source, truncated: false };
  const start = text.slice(0, limit);
  const ends = [start.lastIndexOf('\n'), start.lastIndexOf(' ')];
  const end = ends.find((place) => place > limit / 2) ?? limit;
  return { text: start.slice(0, end).trimEnd(), source, truncated: true };
}

export function buildActionItemsPrompt(text: string): string {
  return [
    'Find the action items in the notes below: things that someone needs to do.',
    'Write each as a short imperative task, one per line, without numbering, bullets or commentary.',
    `List at most ${NOTEPAD_TASKS_MAX_ITEMS}. Skip anything that is not a to-do, and answer nothing when there are no action items.`,
    '',
    'Notes:',
    text,
  ].join('\n');
}

export function readActionItems(answer: string): string[] {
  return parseAILines(answer, { max: NOTEPAD_TASKS_MAX_ITEMS })
    .map((line) => stripSubtaskTriggers(line.slice(0, MAX_ITEM_CHARS)))
    .filter(Boolean);
}

/** The first item names the task, the others are its subtasks; null when none is left. */
export function quickAddDraft(items: readonly string[]): QuickAddDraft | null {
  const [first, ...subtasks] = items.map(stripSubtaskTriggers).filter(Boolean);
  return first ? { taskName: first.slice(0, MAX_TASK_NAME_CHARS), subtasks } : null;
}
