import type { AppPromptOptions } from '@common/prompt/records';
import { expect, it } from 'vitest';
import { answerFor, completePrompt } from './content';

const three = [{ label: 'A' }, { label: 'B' }, { label: 'C' }];

it.each<[string, Partial<AppPromptOptions>, object]>([
  [
    'no buttons',
    { buttons: [] },
    { buttons: [{ label: 'OK', kind: 'primary' }], defaultId: 0, cancelId: 0, icon: 'info' },
  ],
  ['no ids', { buttons: three }, { defaultId: 0, cancelId: 2 }],
  [
    'ids out of range',
    { buttons: three, defaultId: 5, cancelId: -1 },
    { defaultId: 0, cancelId: 2 },
  ],
  ['ids in range', { buttons: three, defaultId: 1, cancelId: 0 }, { defaultId: 1, cancelId: 0 }],
  [
    'an item without a title',
    { items: [{ title: '' }, { title: 'a' }] },
    { items: [{ title: 'a' }] },
  ],
])('completes a prompt with %s', (_name, options, expected) => {
  expect(completePrompt({ title: 'Title', ...options })).toMatchObject(expected);
});

it.each([
  [1, 1],
  [7, 2],
  [0.5, 2],
  ['1', 2],
  [undefined, 2],
])('takes the answer %s as %s', (index, answer) => {
  expect(answerFor(completePrompt({ title: 'Title', buttons: three }), index)).toBe(answer);
});
