import { expect, it } from 'vitest';
import { projectLogProblem, splitLoggableProjects, taskLoggingProblem } from './logging-problem';
import type { LoggableProject, LoggableTask } from './records';

it.each<[LoggableProject | null, string | null]>([
  [null, null],
  [{}, null],
  [{ status: 'active', activePages: {}, permissions: {} }, null],
  [{ status: '', activePages: { time: true }, permissions: { addTime: true } }, null],
  [
    { status: 'archived', activePages: { time: false }, permissions: { addTime: false } },
    'project-inactive',
  ],
  [{ activePages: { time: false }, permissions: { addTime: false } }, 'project-time-off'],
  [{ status: 'active', permissions: { addTime: false } }, 'project-no-permission'],
])('finds why project %o takes no time', (project, problem) => {
  expect(projectLogProblem(project)).toBe(problem);
});

it.each<[LoggableTask, LoggableProject | null, string | null]>([
  [{}, null, null],
  [{ canLogTime: false }, {}, 'task-no-permission'],
  [{ canLogTime: false }, { status: 'archived' }, 'project-inactive'],
  [{ canLogTime: false, userPermissions: { canLogTime: true } }, null, null],
  [{ canLogTime: true, userPermissions: { canLogTime: false } }, null, 'task-no-permission'],
  [{ canLogTime: false, userPermissions: {} }, null, 'task-no-permission'],
])('finds why task %o in project %o takes no time', (task, project, problem) => {
  expect(taskLoggingProblem(task, project)).toBe(problem);
});

it('believes the answer’s permissions before the project’s own, key by key', () => {
  const own = (id: number, addTime: boolean) => ({ id, permissions: { addTime, edit: true } });
  const { allowed, blockedIds } = splitLoggableProjects(
    [own(1, true), own(2, false), own(3, false), own(4, true)],
    { permissions: { 1: { addTime: false }, 2: { addTime: true } } },
  );
  expect(allowed).toEqual([own(2, true), own(4, true)]);
  expect(blockedIds).toEqual(new Set(['1', '3']));
});
