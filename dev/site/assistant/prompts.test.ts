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

it.each([
  [TITLES, 'login-form.ts'],
  [
    `Window titles (time · app · title):
9m · Chrome · Invoice review – Acme Corp – Google Chrome
5m · Chrome · Roadmap of Acme Corp – Google Chrome`,
    'Acme Corp',
  ],
])('takes a rule pattern from what the titles share', (titles, pattern) => {
  const answer = answerPrompt(`Suggest a text.

The rule assigns the work to: Harbour Website
The rule currently looks at the window title.

${titles}`);
  expect(JSON.parse(answer)).toEqual({ field: 'title', pattern });
});

it.each([
  [
    '1.5h on the login form yesterday',
    { minutes: 90, date: '2025-12-31', taskQuery: 'login form' },
  ],
  ['Client workshop 1h 15m', { minutes: 75, taskQuery: 'Client workshop' }],
  [
    'log 20 min to Office Move on Tuesday: called the movers',
    { minutes: 20, date: '2025-12-30', taskQuery: 'Office Move', description: 'Called the movers' },
  ],
])('reads the request to log time %j', (request, fields) => {
  const answer = answerPrompt(`Read a request to log time worked and answer with only a JSON object:
- date: Today is Thursday 2026-01-01.

Request: ${request}`);
  expect(JSON.parse(answer)).toEqual(fields);
});

it('makes a task of a pasted text', () => {
  const answer = answerPrompt(`Fill in a task. Today is 2026-01-01.

Text:
Please send the contract to Sophie by Monday. It is urgent.`);
  expect(JSON.parse(answer)).toMatchObject({
    name: 'Please send the contract to Sophie by Monday',
    priority: 'high',
    dueDate: '2026-01-05',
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
