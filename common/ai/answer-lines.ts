const FENCE = /^\s*(?:`{3}|~{3})/;
const QUOTE_MARKS = /^(?:>\s*)+/;
const THEMATIC_BREAK = /^([-*_])(?:\s*\1){2,}$/;
const HEADING = /^#{1,6}\s/;
const LIST_MARKS = [
  /^(?:[-*+•‣◦⁃∙–—]\s+)+/,
  /^(?:\(?\d{1,3}[.):]|\(?[a-z][.)]|step\s*\d{1,3}[.):-]?)\s+/i,
  /^\[[ x]\]\s+/i,
];

/** Clean, distinct lines of an AI's answer, without its headings, labels, list marks and markup. */
export function parseAILines(answer: unknown, { max }: { max?: number } = {}): string[] {
  if (typeof answer !== 'string') return [];
  const limit = max !== undefined && Number.isFinite(max) && max >= 0 ? Math.floor(max) : Infinity;
  const lines: string[] = [];
  const known = new Set<string>();
  for (const rawLine of answer.split(/\r?\n/)) {
    if (lines.length >= limit) break;
    const line = FENCE.test(rawLine) ? null : textOfLine(rawLine);
    const key = line?.toLocaleLowerCase();
    if (!line || !key || known.has(key)) continue;
    known.add(key);
    lines.push(line);
  }
  return lines;
}

function textOfLine(rawLine: string): string | null {
  const line = rawLine.trim().replace(QUOTE_MARKS, '');
  if (!line || THEMATIC_BREAK.test(line) || HEADING.test(line)) return null;
  const item = LIST_MARKS.reduce((text, mark) => text.replace(mark, ''), line);
  const text = withoutMarkup(item).trim();
  const isLabel = item === line && text.endsWith(':');
  return isLabel ? null : text;
}

function withoutMarkup(text: string): string {
  return text
    .replace(/(\*\*|__|~~)(.+?)\1/g, '$2')
    .replace(/`([^`]+)`/g, '$1')
    .replace(/(^|[\s(])([*_])(?!\s)(.+?)(?<!\s)\2(?=[\s).,;:!?]|$)/g, '$1$3')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1');
}

/** Leaves the marks out that would set a person, tag, date or priority in a subtask's line. */
export function stripSubtaskTriggers(text: string | null | undefined): string {
  return (text ?? '')
    .split(/\s+/)
    .map((word) => word.replace(/^[@#![~/]+/, ''))
    .filter(Boolean)
    .join(' ');
}
