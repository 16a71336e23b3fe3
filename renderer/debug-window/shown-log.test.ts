import { expect, it } from 'vitest';
import { shownLog } from './shown-log';

const entry = (data: string, userId: number | string | null) => ({
  timestamp: '10:00:00',
  type: 'INFO',
  data,
  userId,
});
const messages = [entry('mine', 7), entry('theirs', 8), entry('nobody’s', null)];

it.each([
  ['everything', undefined, ['mine', 'theirs', 'nobody’s']],
  ['own events, whose id may be a text', { userId: '7' }, ['mine', 'nobody’s']],
  ['what belongs to nobody when it is unknown who is there', { userId: null }, ['nobody’s']],
])('shows %s', (_case, own, shown) => {
  const text = shownLog(messages, own);
  expect(text.split('\n---\n\n')).toEqual(shown.map((data) => `[10:00:00] INFO:\n${data}\n`));
});
