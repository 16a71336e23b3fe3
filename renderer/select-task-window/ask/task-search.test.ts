import { expect, it } from 'vitest';
import { parseTaskSearchAnswer } from './task-search-answer';
import { buildTaskSearchPrompt, fitTasksToBudget } from './task-search-prompt';

const context = {
  projectNames: ['Harbour Website', 'harbour  website', 'Office\nMove'],
  tasklistNames: [],
  today: new Date(2026, 0, 4),
};
const many = (count: number, name: string) =>
  Array.from({ length: count }, (_, index) => ({ id: index + 1, name: `${name} ${index + 1}` }));

it('asks with the search, the names and the tasks on lines of their own', () => {
  const prompt = buildTaskSearchPrompt('fix\nlogin', context, [{ id: '7', name: 'Login' }]);
  expect(prompt).toContain('Today is Sunday 2026-01-04.');
  expect(prompt).toMatch(
    /\n\nSearch: fix login\n\nProjects:\nHarbour Website\nOffice Move\n\nTasks in the selected project \(id: name\):\n7: Login$/,
  );
  expect(buildTaskSearchPrompt('fix', { ...context, projectNames: [] })).not.toContain('taskIds');
});

it('leaves room for tasks on a site with thousands of projects, and keeps the one that is meant', () => {
  const names = (count: number, name: string) => many(count, name).map((one) => one.name);
  const large = {
    ...context,
    projectNames: [...names(3000, 'Branch office'), 'Harbour Website'],
    tasklistNames: names(200, 'Stage'),
  };
  const search = 'the login of Harbour Website';
  const { tasks, isCut } = fitTasksToBudget(search, large, many(250, 'Inspect room'), false);
  expect(isCut).toBe(true);
  expect(tasks.length).toBeGreaterThan(60);
  const prompt = buildTaskSearchPrompt(search, large, tasks);
  expect(prompt.length).toBeLessThanOrEqual(4800);
  expect(prompt).toContain('\nHarbour Website\n');
  expect(buildTaskSearchPrompt(search, large).length).toBeLessThan(5000);
});

const projects = [
  { id: 1, name: 'Web' },
  { id: 2, name: 'Office' },
  { id: 3, name: 'office ' },
];
const sent = [{ id: '7', name: 'Login' }];

it.each([
  [
    '{"keywords":"fix the login","projectName":" WEB"}',
    { keywords: ['fix', 'login'], projectId: '1' },
  ],
  [
    'Sure: ```json\n{"taskIds":[7,"7",8],"dueWithinDays":0}```',
    { taskIds: ['7'], dueWithinDays: 0 },
  ],
  ['{"keywords":["login"],"projectName":"Office"}', { projectId: null }],
  ['{"dueWithinDays":366,"includeCompleted":"true","taskIds":[8]}', null],
  ['[{"keywords":["login"]}]', null],
  ['I found nothing.', null],
])('reads %s', (answer, expected) => {
  const result = parseTaskSearchAnswer(answer, projects, sent);
  if (expected) expect(result).toMatchObject(expected);
  else expect(result).toBeNull();
});
