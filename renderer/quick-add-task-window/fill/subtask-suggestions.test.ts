import { expect, it } from 'vitest';
import { buildSubtasksPrompt, newSubtasksIn } from './subtask-suggestions';

it('tells the AI the task, its project and its description as plain text', () => {
  const description = [
    '## Plan',
    '> - **Call** [Ben](https://x.example) ![map](blob:x)',
    '1. <b>Pay</b> `now`',
    '```',
    'code',
    '```',
  ].join('\n');
  const prompt = buildSubtasksPrompt({ name: ' Move ', projectName: 'Office', description });
  expect(prompt.split('\n').slice(1)).toEqual([
    '',
    'Task: Move',
    'Project: Office',
    'Description: Plan Call Ben Pay now',
  ]);
  expect(buildSubtasksPrompt({ name: 'a'.repeat(301), projectName: '', description: '' })).toMatch(
    /\n\nTask: a{300}…$/,
  );
});

it('takes at most 12 subtasks that the task does not have', () => {
  const lines = ['Draft', 'draft', '- PAY', '@Ben calls', ...'abcdefghijklmnop'];
  expect(newSubtasksIn(lines.join('\n'), [' pay '])).toEqual([
    'Draft',
    'Ben calls',
    ...'abcdefghij',
  ]);
});
