import { foldText } from '../values/fold-text';
import type { TaskPriority } from './priorities';
import {
  filterPriorityChoices,
  parseEstimateText,
  priorityFromBangs,
  suggestDates,
} from './subtask-suggestions';
import { isPeopleWord, isTagWord } from './subtask-triggers';
import type { SubtaskDraft } from './subtasks';

/** What a whole line says of its subtask. */
interface SubtaskLine extends Pick<
  SubtaskDraft,
  'content' | 'priority' | 'dueDate' | 'estimatedTime'
> {
  /** They stay in the name until the service knows whom and what they mean. */
  peopleWords: string[];
  tagWords: string[];
}

/** Reads the shortcuts of a line that nobody typed word by word; the last word for a field counts. */
export function readSubtaskLine(
  line: string,
  { dateFormat, now }: { dateFormat?: string; now?: Date } = {},
): SubtaskLine {
  const kept: string[] = [];
  const read = { priority: '' as TaskPriority, dueDate: '', estimatedTime: 0 };
  for (const word of wordsOf(line)) {
    const priority = priorityOf(word);
    const day = isDateToken(word) && suggestDates(word, { now, dateFormat })[0];
    const minutes = /^~[\w:.,]+$/.test(word) ? parseEstimateText(word.slice(1)) : 0;
    if (priority !== null) read.priority = priority;
    else if (day) read.dueDate = day.date;
    else if (minutes > 0) read.estimatedTime = minutes;
    else kept.push(word);
  }
  return {
    ...read,
    content: kept.join(' '),
    peopleWords: kept.filter(isPeopleWord),
    tagWords: kept.filter(isTagWord),
  };
}

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

/** A lone "!" is punctuation; behind more of them, or a name, is a priority. */
function priorityOf(word: string): TaskPriority | null {
  if (word !== '!') {
    const meant = priorityFromBangs(word);
    if (meant !== null) return meant;
  }
  if (!/^!{1,3}\w/.test(word)) return null;
  const { choices } = filterPriorityChoices(word);
  return choices.length === 1 ? (choices[0]?.key ?? null) : null;
}

const DATE_NAMES = ['today', 'tomorrow', 'next week', 'nextweek'];

/** Whether a word of a line surely means a date: "[5/3" and "[tom", not "[5" or "[to". */
export function isDateToken(word: string): boolean {
  const text = /^\[([\w:/.-]+)$/.exec(word)?.[1]?.toLowerCase();
  if (text === undefined) return false;
  if (/^\d/.test(text)) return /[/.-]/.test(text);
  return text.length >= 3 && DATE_NAMES.some((name) => name.startsWith(text));
}

/** The only entry that a word such as "@annlee" can mean, if there is one. */
export function findUniqueMatch<Entry>(
  token: string,
  entries: readonly Entry[],
  nameOf: (entry: Entry) => string,
): Entry | null {
  const word = token.replace(/^[@#]/, '');
  if (!word) return null;
  const asWritten = (text: string): string => text.toLowerCase();
  // "Thúy" is somebody else than "Thùy", but "jose" is José before he is Josephine.
  const hasAccents = asWritten(word) !== foldText(word);
  for (const read of hasAccents ? [asWritten, foldText] : [foldText]) {
    const wanted = read(word);
    const named = entries.map((entry) => ({ entry, name: read(nameOf(entry)) }));
    const exact = named.filter(
      ({ name }) => name === wanted || name.replace(/\s+/g, '') === wanted,
    );
    const found = exact.length ? exact : named.filter(({ name }) => name.startsWith(wanted));
    if (found.length === 1) return found[0]?.entry ?? null;
  }
  return null;
}

export const hasWord = (text: string, word: string): boolean => wordsOf(text).includes(word);

/**
 * Takes a word out of a name, and leaves one blank between its neighbours. Somebody may be typing in
 * the name, so the white space elsewhere stays: a space that was just typed still parts the next word
 * from the last one.
 */
export function removeWord(text: string, word: string): string {
  const pieces = text.split(/(\s+)/);
  const position = pieces.indexOf(word);
  if (position < 0) return text;
  const isFirst = !pieces.slice(0, position).join('').trim();
  const isLast = position === pieces.length - 1;
  const start = Math.max(0, position - 1);
  pieces.splice(start, position - start + 2, isFirst || isLast ? '' : ' ');
  return pieces.join('');
}
