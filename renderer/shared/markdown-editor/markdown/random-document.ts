import { Node, type Schema } from '@tiptap/pm/model';

/** Words that mean something in Markdown, here or there. */
const WORDS = [
  'plain',
  'two words',
  'a*b',
  '*star*',
  '_under_score_',
  '# title',
  '1. one',
  '- dash',
  '[x] box',
  '[1]',
  '[link](no)',
  '<b>',
  '<name>',
  '&amp;',
  '`tick',
  '~~no~~',
  'a | b',
  'https://example.com/a_b',
  'me@example.com',
  '\\',
  '日本語「東京」',
  'עברית',
  '===',
  '---',
  '> quote',
  'a\nb',
  ':--',
];
const MARKS = ['bold', 'italic', 'strike', 'code'];

interface Json {
  type: string;
  attrs?: Record<string, unknown>;
  content?: Json[];
  text?: string;
  marks?: Json[];
}

/** A document that a person could have made; the same for the same seed. */
export function randomDocument(schema: Schema, seed: number): Node {
  let state = seed * 7919;
  const chance = (share: number) => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647 < share;
  };
  const pick = <Value>(values: readonly Value[]): Value => {
    const [first, ...others] = values as [Value, ...Value[]];
    return others.length && !chance(1 / values.length) ? pick(others) : first;
  };
  const some = (most: number, make: () => Json): Json[] =>
    Array.from({ length: pick(Array.from({ length: most }, (_, index) => index + 1)) }, make);

  const word = (): Json => {
    if (chance(0.06)) return { type: 'hardBreak' };
    const marks: Json[] = MARKS.filter(() => chance(0.12)).map((type) => ({ type }));
    if (chance(0.1)) marks.push({ type: 'link', attrs: { href: 'https://example.com/(a)' } });
    return { type: 'text', text: pick(WORDS) + pick(['', ' ']), marks };
  };
  const paragraph = (): Json => ({ type: 'paragraph', content: chance(0.1) ? [] : some(4, word) });
  const list = (depth: number): Json => {
    const type = pick(['bulletList', 'orderedList', 'taskList']);
    const item = type === 'taskList' ? 'taskItem' : 'listItem';
    const content = () => [paragraph(), ...(chance(0.3) ? [block(depth + 1)] : [])];
    return { type, content: some(3, () => ({ type: item, content: content() })) };
  };
  const table = (): Json => {
    const cells = (type: string) => [1, 2].map(() => ({ type, content: some(2, paragraph) }));
    const rows = some(2, () => ({ type: 'tableRow', content: cells('tableCell') }));
    return {
      type: 'table',
      content: [{ type: 'tableRow', content: cells('tableHeader') }, ...rows],
    };
  };
  const block = (depth: number): Json => {
    if (depth < 3 && chance(0.2)) return list(depth);
    if (depth < 3 && chance(0.1)) {
      return { type: 'blockquote', content: some(2, () => block(depth + 1)) };
    }
    if (chance(0.1))
      return { type: 'heading', attrs: { level: pick([1, 2, 3]) }, content: some(2, word) };
    if (chance(0.1))
      return { type: 'codeBlock', content: [{ type: 'text', text: 'a\n\n```\n b' }] };
    return pick([paragraph, paragraph, paragraph, table, () => ({ type: 'horizontalRule' })])();
  };
  return Node.fromJSON(schema, { type: 'doc', content: some(5, () => block(0)) });
}
