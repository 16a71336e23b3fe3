import { WRITE_WITH_AI_MAX_PROMPT_CHARS } from '@common/ai/request-bodies';
import { expect, it } from 'vitest';
import { buildFillPrompt } from './fill-prompt';
import { readFillAnswer } from './read-fill-answer';

const empty = { name: '', description: '', priority: '', dueDate: '', subtasks: [] };

it.each<[string, object, object]>([
  ['a name in one line', { name: ' Send\n the  plan ' }, { name: 'Send the plan' }],
  ['a long name, cut', { name: 'a'.repeat(300) }, { name: `${'a'.repeat(255)}…` }],
  ['a priority in any letters', { priority: 'High ' }, { priority: 'high' }],
  ['a day', { dueDate: '2028-02-29' }, { dueDate: '2028-02-29' }],
  [
    'distinct subtasks without shortcuts',
    { subtasks: ['Ask @Ben  for #red', 'ask ben for RED', 7, ' # ', 'Pay'] },
    { subtasks: ['Ask Ben for red', 'Pay'] },
  ],
  [
    'twelve subtasks',
    { subtasks: Array.from({ length: 15 }, (_, index) => `Step ${index}`) },
    { subtasks: Array.from({ length: 12 }, (_, index) => `Step ${index}`) },
  ],
])('reads %s', (_name, answer, fill) => {
  const text = `Here it is:\n\`\`\`json\n${JSON.stringify(answer)}\n\`\`\``;
  expect(readFillAnswer(text)).toEqual({ ...empty, ...fill });
});

it.each([
  'There is no task in it.',
  '[{"name":"In a list"}]',
  '{"priority":"urgent","dueDate":"2026-02-30","name":5}',
  '{"dueDate":"2026-2-3","subtasks":"none","description":" "}',
])('finds no task in %s', (answer) => {
  expect(readFillAnswer(answer)).toBeNull();
});

it('sends the longest text whole, below what the AI takes', () => {
  const prompt = buildFillPrompt(`\r\n${'a\r\n'.repeat(3000)}`, new Date(2026, 0, 5));
  expect(prompt.length).toBeLessThan(WRITE_WITH_AI_MAX_PROMPT_CHARS);
  expect(prompt.split('\nText:\n')[1]).toBe('a\n'.repeat(2000));
  expect(prompt).toContain('2026-01-05');
});
