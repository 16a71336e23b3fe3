import { expect, it } from 'vitest';
import { answerPrompt } from './prompts';

const TITLES = `Window titles (time · app · title):
40m · Editor · login-form.ts - harbour-website
5m · Browser · Harbour website preview`;

it('picks the listed tasks that the window titles point to', () => {
  const answer = answerPrompt(`Answer with JSON only.

${TITLES}

Tasks (id | task | project):
7 | Fix the login form | Harbour Website
8 | Order plants | Office Move`);
  expect(JSON.parse(answer)).toEqual({
    picks: [{ id: '7', reason: 'The window titles mention Fix the login form' }],
  });
});

it('takes a rule pattern from a title', () => {
  const answer = answerPrompt(`Suggest a text.

The rule assigns the work to: Harbour Website
The rule currently looks at the window title.

${TITLES}`);
  expect(JSON.parse(answer)).toEqual({ field: 'title', pattern: 'login-form.ts' });
});

it('reads a request to log time', () => {
  const answer = answerPrompt(`Read a request to log time worked and answer with only a JSON object:
- date: Today is Thursday 2026-01-01.

Request: 1.5h on the login form yesterday`);
  expect(JSON.parse(answer)).toEqual({
    minutes: 90,
    date: '2025-12-31',
    taskQuery: 'login form',
  });
});

it('turns a search into filters', () => {
  const answer = answerPrompt(`Turn a search into filters.

Search: login tasks in Harbour Website due this week

Projects:
Office Move
Harbour Website

Tasks in the selected project (id: name):
7: Fix the login form
8: Order plants`);
  expect(JSON.parse(answer)).toMatchObject({
    keywords: ['login'],
    projectName: 'Harbour Website',
    dueWithinDays: 7,
    taskIds: [7],
  });
});

it('finds the action items of notes', () => {
  expect(answerPrompt('Find the items.\n\nNotes:\n- [ ] call the printer\n* book a room.')).toBe(
    'Call the printer\nBook a room',
  );
});
