import { BUILD_CONFIG } from '@common/build-config';
import { MAX_TEXT_LENGTH } from '@common/time-assistant/rules/rule-matching';

/** A text that several window titles have in common. */
export interface SharedPattern {
  pattern: string;
  /** How many of the texts hold it. */
  count: number;
  total: number;
}

const SHORTEST_PATTERN = 5;
const FEWEST_LETTERS = 4;
const LONGEST_PATTERN = 80;
/** Shared parts that are looked at in each pair of titles. */
const MOST_PARTS = 4;

/** They stand in the titles of any work. */
const GENERIC_TITLE_WORDS = [
  'google chrome',
  'chrome',
  'mozilla firefox',
  'firefox',
  'microsoft edge',
  'edge',
  'safari',
  'arc',
  'brave',
  'visual studio code',
  'vs code',
  'code',
  'cursor',
  'slack',
  'microsoft teams',
  'teams',
  'zoom',
  'outlook',
  'gmail',
  'inbox',
  'new tab',
  'untitled',
  BUILD_CONFIG.serviceDomain,
  'lumivane',
  'lumivane desktop',
  'github',
  'google docs',
  'personal',
  'work',
  'profile 1',
  'default',
];

const SEPARATORS = String.raw`[\s\-–—|·•:/\\,.()[\]{}"'“”‘’]+`;
const OUTER_SEPARATORS = new RegExp(`^${SEPARATORS}|${SEPARATORS}$`, 'g');
/** Between the parts of a title: "Checkout – Acme – Browser". */
const PART_SEPARATOR = /(\s+[-–—|·•:]\s+)/;

export const trimSeparators = (text: string): string => text.replace(OUTER_SEPARATORS, '');

/** Tells the texts that are the name of an app or say nothing else of the work. */
export function genericTexts(appNames: readonly string[]): (text: string) => boolean {
  const generic = new Set([...GENERIC_TITLE_WORDS, ...appNames].map(comparable));
  return (text) => generic.has(comparable(text));
}

const comparable = (text: string): string => trimSeparators(text).toLowerCase();

/** Whether a rule that looks for the text would tell one piece of work from another. */
export function isUsablePattern(text: string, isGeneric: (text: string) => boolean): boolean {
  const letters = text.match(/\p{L}/gu)?.length ?? 0;
  return text.length >= SHORTEST_PATTERN && letters >= FEWEST_LETTERS && !isGeneric(text);
}

/** What `text` shares with the most of the others, in as many characters as possible. */
export function sharedTitlePattern({
  text,
  others,
  appNames = [],
}: {
  text: string;
  others: readonly string[];
  appNames?: readonly string[];
}): SharedPattern | null {
  const [title = '', ...rest] = new Set([text, ...others].map(readableByRules));
  const otherTitles = rest.filter(Boolean);
  if (!title || otherTitles.length === 0) return null;

  const isGeneric = genericTexts(appNames);
  const titles = [title, ...otherTitles].map(foldCase);
  const bestOf = (keepsCutWords: boolean): SharedPattern | undefined =>
    otherTitles
      .flatMap((other) => sharedParts(title, other, keepsCutWords))
      .map((part) => stripGenericEnds(part, isGeneric).slice(0, LONGEST_PATTERN).trim())
      .filter((pattern) => isUsablePattern(pattern, isGeneric))
      .map((pattern) => ({
        pattern,
        count: titles.filter((one) => one.includes(foldCase(pattern))).length,
        total: titles.length,
      }))
      .filter(({ count }) => count >= 2)
      .sort((one, other) => weightOf(other) - weightOf(one) || other.count - one.count)[0];
  // "Acme Corp – Browser" and "roadmap – Browser" share "p – Browser", which takes a letter of "Corp".
  return bestOf(false) ?? bestOf(true) ?? null;
}

const weightOf = ({ count, pattern }: SharedPattern): number => count * pattern.length;

/** Rules look no further. */
const readableByRules = (text: string): string => text.trim().slice(0, MAX_TEXT_LENGTH);

/** In lower case, each letter at its place. */
const foldCase = (text: string): string =>
  text.replace(/\S/g, (letter) => {
    const lower = letter.toLowerCase();
    return lower.length === letter.length ? lower : letter;
  });

/**
 * The whole words of the longest parts that both titles hold. `keepsCutWords`: what a part has of a
 * word that it cuts through may belong to the next part.
 */
function sharedParts(title: string, other: string, keepsCutWords: boolean): string[] {
  const parts: string[] = [];
  let [left, right] = [foldCase(title), foldCase(other)];
  while (parts.length < MOST_PARTS) {
    const common = longestCommonSubstring(left, right);
    if (common.length < SHORTEST_PATTERN) break;
    const [start, otherStart] = [left.indexOf(common), right.indexOf(common)];
    const words = snapToWords(title, start, start + common.length);
    parts.push(title.slice(words.start, words.end));
    const isTaken = keepsCutWords && words.start < words.end;
    const { start: from, end } = isTaken ? words : { start, end: start + common.length };
    left = blank(left, from, end, '\0');
    right = blank(right, from - start + otherStart, end - start + otherStart, '\x01');
  }
  return parts;
}

const blank = (text: string, start: number, end: number, filler: string): string =>
  text.slice(0, start) + filler.repeat(end - start) + text.slice(end);

const isWordCharacter = (character: string | undefined): boolean =>
  character !== undefined && /[\p{L}\p{N}_]/u.test(character);

const isInsideWord = (text: string, place: number): boolean =>
  isWordCharacter(text[place - 1]) && isWordCharacter(text[place]);

/** The part without the words that it begins or ends within. */
function snapToWords(text: string, from: number, to: number): { start: number; end: number } {
  let [start, end] = [from, to];
  while (start < end && isInsideWord(text, start)) start += 1;
  while (end > start && isInsideWord(text, end)) end -= 1;
  return { start, end };
}

function stripGenericEnds(text: string, isGeneric: (text: string) => boolean): string {
  /** Every second one is a separator. */
  const segments = text.split(PART_SEPARATOR);
  while (segments.length > 1 && isGeneric(segments.at(-1) ?? '')) segments.splice(-2);
  while (segments.length > 1 && isGeneric(segments[0] ?? '')) segments.splice(0, 2);
  return trimSeparators(segments.join(''));
}

function longestCommonSubstring(one: string, other: string): string {
  const letters = Uint16Array.from({ length: other.length }, (_, place) => other.charCodeAt(place));
  /** How long the common part is that ends before each place of `other`. */
  const lengths = new Uint16Array(other.length + 1);
  let [longest, end] = [0, 0];
  for (let place = 0; place < one.length; place += 1) {
    const letter = one.charCodeAt(place);
    // Backwards: each length is made of the one before it.
    for (let next = letters.length; next > 0; next -= 1) {
      const length = letters[next - 1] === letter ? (lengths[next - 1] ?? 0) + 1 : 0;
      lengths[next] = length;
      if (length > longest) [longest, end] = [length, place + 1];
    }
  }
  return one.slice(end - longest, end);
}
