import { getSchema } from '@tiptap/core';
import { Image } from '@tiptap/extension-image';
import { Node } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import { describe, expect, it } from 'vitest';
import { documentKinds } from '../document-kinds';
import { placeOnceRead } from './place-once-read';
import { randomDocument } from './random-document';
import { readMarkdown } from './read-markdown';
import { writeMarkdown } from './write-markdown';

const schema = getSchema([...documentKinds, Image.configure({ inline: true })]);

/** Without the memory of how it was written. */
const forget = (doc: Node) => Node.fromJSON(schema, doc.toJSON());

/** Types at the end of the first text that contains the words. */
function typeAfter(markdown: string, words: string, typed: string): string {
  const doc = readMarkdown(schema, markdown);
  let place = -1;
  doc.descendants((node, start) => {
    const index = node.text?.indexOf(words) ?? -1;
    if (place < 0 && index >= 0) place = start + index + words.length;
  });
  return writeMarkdown(EditorState.create({ doc }).tr.insertText(typed, place).doc);
}

describe('a text that is only read', () => {
  it.each([
    ['several ways of writing', '* a\n* b\n\nTitle\n=====\n\n__bold__ _it_\n\n1) x\n2) y\n'],
    ['indented and fenced code', '    code\n\n~~~ js title="x"\nlet a;\n~~~'],
    ['kinds that the editor lacks', '#### Four\n\n<details>\n<b>x</b>\n</details>\n\n<!-- c -->'],
    ['named addresses', 'See [a][1] and ![b].\n\n[1]: /url "T"\n[b]: /b.png'],
    ['blank lines and other line ends', '\r\na\r\n\r\n\r\n\r\nb\r\n'],
    ['a code block without an end', 'a\n\n```\nb\n\nc'],
    ['nothing but white space', ' \n\n'],
    ['quotes in quotes without an end', `a\n\n${'> '.repeat(5000)}b\n\nc`],
  ])('comes back as it was: %s', (_name, markdown) => {
    const doc = readMarkdown(schema, markdown);
    expect(writeMarkdown(doc)).toBe(markdown);
    if (markdown.trim())
      expect(writeMarkdown(doc.copy(doc.content)), 'block by block').toBe(markdown);
  });
});

describe('an edit', () => {
  it.each([
    [
      '* one\n* two\n\n__kept__  \nlines\n\nlast',
      'last',
      '* one\n* two\n\n__kept__  \nlines\n\nlast!',
    ],
    ['* __one__\n* two\n\n  more', 'two', '* __one__\n* two!\n\n  more'],
    ['1) [x] a\n2) b', 'b', '1) [x] a\n2) b!'],
    ['- a\n- [ ] b\n- [x] c', 'b', '- a\n- [ ] b!\n- [x] c'],
    ['- a\n\n- b', 'b', '- a\n\n- b!'],
    [
      '| a \\| b | c |\n|:-:|--|\n| `x\\|y` | 2 |',
      '2',
      '| a \\| b | c |\n| :-: | --- |\n| `x\\|y` | 2! |',
    ],
    ['#### Four <b>x</b>', 'x', '#### Four <b>x!</b>'],
    ['See [a][1]\n\n[b][1] c\n\n[1]: /url', 'c', 'See [a][1]\n\n[b](/url) c!\n\n[1]: /url'],
    ['a\r\n\r\nb\r\n', 'b', 'a\r\n\r\nb!\r\n'],
    ['[a]: /url\nTitle\n===\n\nb', 'b', '[a]: /url\nTitle\n===\n\nb!'],
    ['\uFEFF__a__\n\nb\n\nc', 'c', '__a__\n\nb\n\nc!'],
    ['a\n\n```\ncode\n', 'a', 'a!\n\n```\ncode\n'],
  ])('changes nothing around it: %j', (before, words, after) => {
    expect(typeAfter(before, words, '!')).toBe(after);
  });

  it.each([
    ['Dear <name>', 'Dear \\<name>'],
    ['snake_case [1] 5 * 6 & 7', 'snake_case [1] 5 * 6 & 7'],
    ['*no* <b> [1]', '\\*no\\* \\<b> [1]'],
    ['https://example.com', 'https\\://example.com'],
    ['www.example.com', 'www\\.example.com'],
  ])('never makes markup of what was typed: %s', (typed, markdown) => {
    expect(typeAfter('It says: .', 'says: ', typed)).toBe(`It says: ${markdown}.`);
  });

  it('makes one piece of code of text with markup in it', () => {
    const doc = readMarkdown(schema, 'a <b>c');
    const { tr } = EditorState.create({ doc });
    expect(writeMarkdown(tr.addMark(0, doc.content.size, schema.mark('code')).doc)).toBe(
      '`a <b>c`',
    );
  });

  it('makes no link of a typed word that happens to be the name of an address', () => {
    expect(typeAfter('[x]: /url\n\nIt says: .', 'says: ', '[x]')).toBe(
      '[x]: /url\n\nIt says: \\[x].',
    );
  });

  it('leaves the last lines as they were when something comes after them', () => {
    const doc = readMarkdown(schema, '__a__  \nb');
    const longer = doc.copy(doc.content.addToEnd(schema.node('paragraph', null, schema.text('c'))));
    expect(writeMarkdown(longer)).toBe('__a__  \nb\n\nc');
  });

  it('keeps a code block without an end from taking in what comes after it', () => {
    const doc = readMarkdown(schema, '```\ncode');
    const paragraph = schema.node('paragraph', null, schema.text('after'));
    const longer = doc.copy(doc.content.cut(0, doc.child(0).nodeSize).addToEnd(paragraph));
    expect(writeMarkdown(longer)).toBe('```\ncode\n```\n\nafter');
  });

  it('keeps two lists apart when what stood between them goes', () => {
    const doc = readMarkdown(schema, '- a\n\ntext\n\n- b');
    const lists = doc.content.content.filter(({ type }) => type.name === 'bulletList');
    expect(writeMarkdown(schema.node('doc', null, lists))).toBe('- a\n\n* b');
  });
});

it('reads an empty checkbox as a task, as other programs will once it has a text', () => {
  const doc = readMarkdown(schema, '- [ ]\n- [x] done');
  expect(doc.child(0).type.name).toBe('taskList');
  expect(writeMarkdown(forget(doc))).toBe('- [ ]\n- [x] done');
});

it.each([
  '[12:03] a_b * c & d < e | {f} C:\\dir "g"!',
  'a _b_ [c](d) ![e] &amp; \\* f',
  '[ ] a',
  '[a]: b',
  '1. a > b',
])('keeps the signs of what was typed: %s', (line) => {
  const typed = schema.node('paragraph', null, [schema.text(line)]);
  const opened = readMarkdown(schema, writeMarkdown(schema.node('doc', null, [typed])));
  expect(forget(opened).toJSON().content).toEqual([typed.toJSON()]);
});

it('saves any document so that saving it again changes nothing', { timeout: 60_000 }, () => {
  for (let seed = 1; seed <= 150; seed += 1) {
    const saved = writeMarkdown(randomDocument(schema, seed));
    const opened = readMarkdown(schema, saved);
    expect(writeMarkdown(forget(opened)), `document ${seed}`).toBe(saved);
  }
});

it('knows where each letter of a document will be when it is opened again', () => {
  const placesIn = (doc: Node): number[] => {
    const places: number[] = [];
    doc.descendants(({ text = '' }, start) => {
      for (const { index } of text.matchAll(/\S/g)) places.push(start + index);
    });
    return places;
  };
  for (let seed = 1; seed <= 60; seed += 1) {
    const doc = randomDocument(schema, seed);
    const places = placesIn(doc).map((place) => placeOnceRead(doc, place));
    const opened = readMarkdown(schema, writeMarkdown(doc));
    expect(places, `document ${seed}`).toEqual(placesIn(opened));
  }
});

it('reads a long text in pieces as it reads a short one', () => {
  const part =
    '- a\n\n  b\n\n```\n\ncode\n\n\n```\n\n<!-- a\n\nb -->\n\n[x] text\n\n| a |\n| - |\n\n';
  const whole = part.repeat(200);
  const doc = readMarkdown(schema, `${whole}[x]: /url`);
  const one = readMarkdown(schema, `${part}[x]: /url`);
  expect(doc.childCount - 1).toBe((one.childCount - 1) * 200);
  expect(doc.child(4).toJSON()).toEqual(one.child(4).toJSON());
  expect(writeMarkdown(doc.copy(doc.content))).toBe(`${whole}[x]: /url`);
});
