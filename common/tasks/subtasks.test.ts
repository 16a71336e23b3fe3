import { expect, it } from 'vitest';
import { newSubtaskDraft, rowsInPlay, splitPastedLines } from './subtasks';

it('takes the marks off a pasted list', () => {
  const text =
    '- [ ] Buy milk\r\n2) Call Bob\r\r\n  • Pay rent\n* [x] 3. Ship\n☑ Pack\n-5 degrees\n1234. Year\n-\n';
  expect(splitPastedLines(text)).toEqual([
    'Buy milk',
    'Call Bob',
    'Pay rent',
    'Ship',
    'Pack',
    '-5 degrees',
    '1234. Year',
    '-',
  ]);
});

it('sends the first 50 rows that have a name, each with a key of its own', () => {
  const rows = Array.from({ length: 70 }, (_, index) =>
    newSubtaskDraft(index % 7 ? `${index}` : ' '),
  );
  const sent = rowsInPlay(rows);
  expect(sent).toHaveLength(50);
  expect(sent[0]?.content).toBe('1');
  expect(new Set(rows.map(({ key }) => key)).size).toBe(70);
});
