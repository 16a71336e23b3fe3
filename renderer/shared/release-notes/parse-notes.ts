export interface NoteSpan {
  kind: 'text' | 'bold' | 'code';
  text: string;
}

export type NoteBlock =
  | { kind: 'heading'; level: 5 | 6; spans: NoteSpan[] }
  | { kind: 'list'; items: NoteSpan[][] }
  | { kind: 'paragraph'; spans: NoteSpan[] };

function readSpans(text: string): NoteSpan[] {
  return text
    .split(/(`[^`]+`|\*\*[^*]+\*\*)/)
    .filter((part) => part !== '')
    .map((part) => {
      if (/^`[^`]+`$/.test(part)) return { kind: 'code', text: part.slice(1, -1) };
      if (/^\*\*[^*]+\*\*$/.test(part)) return { kind: 'bold', text: part.slice(2, -2) };
      return { kind: 'text', text: part };
    });
}

/** Release notes are written with headings, lists, bold words and code; all else is plain text. */
export function parseNotes(body: string): NoteBlock[] {
  const blocks: NoteBlock[] = [];
  const lines = body.split('\n').map((line) => line.trim());
  for (const line of lines.filter((text) => text !== '')) {
    const [, marks, heading] = /^(#{1,6})\s+(.+)$/.exec(line) ?? [];
    const [, item] = /^[-*]\s+(.+)$/.exec(line) ?? [];
    const last = blocks.at(-1);
    if (marks !== undefined && heading !== undefined) {
      blocks.push({ kind: 'heading', level: marks.length > 2 ? 6 : 5, spans: readSpans(heading) });
    } else if (item === undefined) {
      blocks.push({ kind: 'paragraph', spans: readSpans(line) });
    } else if (last?.kind === 'list') {
      last.items.push(readSpans(item));
    } else {
      blocks.push({ kind: 'list', items: [readSpans(item)] });
    }
  }
  return blocks;
}
