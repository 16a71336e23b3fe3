import { expect, it } from 'vitest';
import { parseNotes } from './parse-notes';

it('reads the little that notes are written with', () => {
  const body = '## New\r\n\n- One **bold** word\n  - and `code`\n* *kept*\n1. plain\n#### Small';
  const text = (words: string) => ({ kind: 'text', text: words });
  expect(parseNotes(body)).toEqual([
    { kind: 'heading', level: 5, spans: [text('New')] },
    {
      kind: 'list',
      items: [
        [text('One '), { kind: 'bold', text: 'bold' }, text(' word')],
        [text('and '), { kind: 'code', text: 'code' }],
        [text('*kept*')],
      ],
    },
    { kind: 'paragraph', spans: [text('1. plain')] },
    { kind: 'heading', level: 6, spans: [text('Small')] },
  ]);
  expect(parseNotes('####### seven')).toEqual([
    { kind: 'paragraph', spans: [text('####### seven')] },
  ]);
});
