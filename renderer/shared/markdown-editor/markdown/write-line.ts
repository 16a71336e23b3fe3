import { Fragment, type Mark, type Node } from '@tiptap/pm/model';
import type { PhrasingContent } from 'mdast';
import { gfmAutolinkLiteralToMarkdown } from 'mdast-util-gfm-autolink-literal';
import { gfmStrikethroughToMarkdown } from 'mdast-util-gfm-strikethrough';
import { gfmTableToMarkdown } from 'mdast-util-gfm-table';
import { defaultHandlers, toMarkdown, type Options } from 'mdast-util-to-markdown';
import { inlineTree, inOneLine, tidyInline } from './inline-tree';
import { parseMarkdown } from './parse-markdown';
import { LIKE_TASK, readBlock } from './read-blocks';
import { rememberedText, rememberText } from './written-text';

const SAFE: Options = {
  bullet: '-',
  rule: '-',
  extensions: [
    gfmStrikethroughToMarkdown(),
    gfmAutolinkLiteralToMarkdown(),
    { unsafe: gfmTableToMarkdown().unsafe },
  ],
};

/** Addresses stand as they were typed. */
const BARE_LINKS: Options = {
  ...SAFE,
  handlers: {
    link: Object.assign(
      (...[node, parent, state, info]: Parameters<typeof defaultHandlers.link>) => {
        const [text] = node.children;
        const isBare = node.children.length === 1 && text?.type === 'text' && !node.title;
        const bare = isBare && node.url.endsWith(text.value) ? text.value : undefined;
        return bare ?? defaultHandlers.link(node, parent, state, info);
      },
      { peek: () => 'h' },
    ),
  },
};

/** Reading a longer paragraph back would hold up the keys; it gets every escape there is. */
const LONGEST_READ_BACK = 5000;

/** Nothing is escaped. */
const PLAIN: Options = {
  ...BARE_LINKS,
  handlers: { ...BARE_LINKS.handlers, text: ({ value }: { value: string }) => value },
};

/** In the order of how well people can read them; the first that says the same is taken. */
const WAYS: readonly { options: Options; keepsLiterals: boolean }[] = [
  { options: PLAIN, keepsLiterals: true },
  { options: BARE_LINKS, keepsLiterals: true },
  { options: SAFE, keepsLiterals: true },
  { options: SAFE, keepsLiterals: false },
];

const NEVER_NAMES: readonly RegExp[] = [/\\([*~])/g, /\\(_)/g, /\\([&<])/g, /\\([#+\-=>|.:@])/g];
const ESCAPES: readonly RegExp[] = [/\\([[\]()!])/g, ...NEVER_NAMES];

/** An address that any program ends where the editor does. */
const BARE_ADDRESS = /^https?:\/\/[a-z\d]+(?:[.-][a-z\d]+)*\.[a-z]+(?:\/[a-z\d/-]*)?$/i;

/** Holds the place of such an address in a line. */
const ADDRESS_SIGN = '\uE000';

/**
 * What may mean something in Markdown. A line without any of it stands as it is, which needs no
 * reading back: thousands of such lines are pasted at once, from lists and logs.
 */
const MEANINGFUL: readonly RegExp[] = [
  /^(?:\d+[.)](?: |$)|\[[ xX]\]|[^\p{L}\p{N}"([\uE000])/u,
  /[^\p{L}\p{M}\p{N}\p{Pd}\p{Pi}\p{Pf} ,;:.'"?%()/$€#+={}|>[\]!_*&<\\\uE000]/u,
  /www\.|:\/\/|\][(:]|!\[| $/i,
  /(?<![\p{L}\p{N}_])_|_(?![\p{L}\p{N}_])/u,
  /(?<! )[*&<]|[*&<](?! )/,
  /\\(?![\p{L}\p{N}])/u,
  /[^ ]\uE000|\uE000[^ ]/,
];

export interface WritingContext {
  /** The document gives addresses to names, so that any `[name]` could become a link. */
  hasDefinitions: boolean;
}

/** The Markdown of a paragraph or heading. */
export function writeLine(context: WritingContext, node: Node): string {
  const known = rememberedText(node);
  if (known !== undefined) return known;
  const markdown = writeAnew(context, node, { type: 'break' });
  rememberText(node, markdown);
  return markdown;
}

/** The Markdown of a table's cell, whose paragraphs are lines and whose line breaks are tags. */
export function writeCell(context: WritingContext, { content, type: { schema } }: Node): string {
  const lines = content.content.flatMap((paragraph, index) => [
    ...(index ? [schema.node('hardBreak')] : []),
    ...paragraph.content.content,
  ]);
  const line = schema.node('paragraph', null, lines);
  const markdown = writeAnew(context, line, { type: 'html', value: '<br>' });
  return markdown
    .replace(/\n/g, ' ')
    .replace(/(\\*)\|/g, (match, slashes: string) =>
      slashes.length % 2 ? match : `${slashes}\\|`,
    );
}

function writeAnew(
  { hasDefinitions }: WritingContext,
  node: Node,
  lineBreak: PhrasingContent,
): string {
  const isHeading = node.type.name === 'heading';
  const plain = isHeading ? '' : plainLineOf(node);
  // A bracket before an address keeps it from being a link.
  const mayBracketMean = hasDefinitions || plain.includes(ADDRESS_SIGN);
  const isMeaningful =
    MEANINGFUL.some((signs) => signs.test(plain)) || (mayBracketMean && plain.includes('['));
  if (plain && !isMeaningful) return node.textContent;

  const content = tidyInline(isHeading ? inOneLine(node.content) : node.content);
  const tidy = node.copy(content);
  const isLong = content.size > LONGEST_READ_BACK;
  const isTaskLike = LIKE_TASK.test(node.textContent);
  let markdown = '';
  for (const { options, keepsLiterals } of WAYS) {
    if (isLong ? options !== SAFE : options === PLAIN && (hasDefinitions || isTaskLike)) continue;
    const children = inlineTree(content.content, { lineBreak, keepsLiterals });
    const depth = node.attrs.level as 1 | 2 | 3;
    const line = isHeading
      ? ({ type: 'heading', depth, children } as const)
      : ({ type: 'paragraph', children } as const);
    markdown = toMarkdown(line, options).replace(/\n$/, '');
    if (isLong) return markdown;
    if (!readsAs(tidy, markdown)) continue;
    const escapes = hasDefinitions || isTaskLike ? NEVER_NAMES : ESCAPES;
    return options === PLAIN ? markdown : withoutNeedless(escapes, tidy, markdown);
  }
  return markdown;
}

/** The text of a line with nothing but addresses in it; empty for any other. */
function plainLineOf({ content }: Node): string {
  const parts = content.content.map(({ text = '', marks: [mark, ...others] }) => {
    if (!mark) return text;
    const isAddress =
      mark.type.name === 'link' &&
      others.length === 0 &&
      !mark.attrs.title &&
      mark.attrs.href === text;
    return isAddress && BARE_ADDRESS.test(text) ? ADDRESS_SIGN : '';
  });
  return parts.includes('') ? '' : parts.join('');
}

/** Drops the backslashes that change nothing, one kind of sign after the other. */
function withoutNeedless(escapes: readonly RegExp[], node: Node, markdown: string): string {
  return escapes.reduce((text, escape) => {
    const shorter = text.replace(escape, '$1');
    return shorter !== text && readsAs(node, shorter) ? shorter : text;
  }, markdown);
}

/** Whether other programs see the same, also in a paragraph after it: some things never end. */
function readsAs(node: Node, markdown: string): boolean {
  const [piece] = parseMarkdown(`${markdown}\n\n.`);
  const [block, ...rest] = piece?.blocks ?? [];
  if (!piece || !block || rest.length !== 1) return false;
  const found = readBlock({ schema: node.type.schema, ...piece }, block);
  // Literal text may turn out to be plain text, but what was typed is never markup.
  return (
    meaningOf(found) === meaningOf(node) ||
    (!hasLiterals(found) && meaningOf(found) === meaningOf(withoutLiterals(node)))
  );
}

const isLiteral = ({ type }: Mark) => type.name === 'literal';

const hasLiterals = ({ content }: Node) =>
  content.content.some(({ marks }) => marks.some(isLiteral));

const withoutLiterals = (node: Node) =>
  node.copy(
    Fragment.fromArray(
      node.content.content.map((child) =>
        child.mark(child.marks.filter((mark) => !isLiteral(mark))),
      ),
    ),
  );

/** Only what Markdown can say: no sizes of images, no targets of links. */
function meaningOf(node: Node): string {
  const marksOf = (marks: readonly Mark[]) =>
    marks.map(({ type, attrs }) => `${type.name} ${attrs.href} ${attrs.title ?? ''}`).toSorted();
  const parts = node.content.content.map(({ type, text, attrs, marks }) =>
    type.name === 'image'
      ? [attrs.src, attrs.alt ?? '', attrs.title ?? '', marksOf(marks)]
      : [type.name, text, marksOf(marks)],
  );
  return JSON.stringify([node.type.name, node.attrs.level, parts]);
}
