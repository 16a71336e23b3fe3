import { expect, it } from 'vitest';
import { parseAIJson } from './answer-json';
import { parseAILines, stripSubtaskTriggers } from './answer-lines';

it.each([
  [
    'headings, labels and list marks',
    '## Plan\nHere you go:\n- First\n* Second\n3) Third:\nStep 4. Fourth',
    ['First', 'Second', 'Third:', 'Fourth'],
  ],
  ['repeated items', '1. Call Ann\n2) call ann\n- [x] CALL ANN', ['Call Ann']],
  [
    'markup',
    '> **Read** the `log` of [the server](https://a.example)',
    ['Read the log of the server'],
  ],
  [
    'emphasis beside signs',
    '*Ask* (_soon_), keep 2 * 3 and snake_case_name',
    ['Ask (soon), keep 2 * 3 and snake_case_name'],
  ],
  ['fences and breaks', '```text\nWithin\n```\n---\nAfter', ['Within', 'After']],
])('reads an answer with %s', (_what, answer, lines) => {
  expect(parseAILines(answer)).toEqual(lines);
});

it('stops at the limit, where there is one', () => {
  const read = (max: number) => parseAILines('a\nb\nc', { max }).length;
  expect([read(2.9), read(0), read(-1), read(Infinity)]).toEqual([2, 0, 3, 3]);
});

it.each([
  ['in a fence, though the prose holds a bracket', 'See [1]:\n```json\n{"a":1}\n```', { a: 1 }],
  ['after a broken one', '{"a": oops} then {"b":2}', { b: 2 }],
  ['with brackets in its texts', 'x {"a":"}]\\"}"} y', { a: '}]"}' }],
  ['as a list', 'picks: [1, {"b":2}]', [1, { b: 2 }]],
  ['nowhere', 'none } at [all', null],
])('finds a JSON value %s', (_where, answer, value) => {
  expect(parseAIJson(answer)).toEqual(value);
});

it('refuses a value that its reader does not accept', () => {
  expect(parseAIJson('{"a":1}', (value) => Array.isArray(value))).toBeNull();
});

it('leaves the marks of inline shortcuts out', () => {
  expect(stripSubtaskTriggers(' @ann  !!high ~ [x] mail a@b.example /#tag ')).toBe(
    'ann high x] mail a@b.example tag',
  );
});
