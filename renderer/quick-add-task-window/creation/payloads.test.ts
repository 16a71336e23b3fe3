import { ANYONE } from '@common/tasks/assignees';
import { newSubtaskDraft } from '@common/tasks/subtasks';
import { expect, it } from 'vitest';
import { buildSubtaskPayload } from './subtask-payload';
import { buildPersonalTask, buildTodoItem } from './task-payload';

const tag = (id: number) => ({ id, name: '', color: null, projectId: 0 });
const NOTHING = {
  description: '',
  startDate: '',
  dueDate: '',
  estimatedTime: 0,
  priority: '' as const,
  assignees: [],
  tags: [],
  customFields: [],
  pendingFiles: '',
};
/** As it travels. */
const sent = (body: object): unknown => JSON.parse(JSON.stringify(body));

it('sends a task as the service spells it, without what is empty', () => {
  expect(sent(buildTodoItem({ ...NOTHING, name: ' Plan ' }))).toEqual({
    'todo-item': { content: 'Plan' },
  });
  const full = buildTodoItem({
    ...NOTHING,
    name: 'Plan',
    startDate: '2026-03-01',
    estimatedTime: 90.4,
    assignees: [
      { type: 'team', id: 3 },
      { type: 'user', id: 12 },
    ],
    tags: Array.from({ length: 25 }, (_, index) => tag(index + 1)),
    pendingFiles: 'a,b',
  });
  expect(sent(full)).toEqual({
    'todo-item': {
      content: 'Plan',
      'start-date': '20260301',
      'estimated-minutes': 90,
      'responsible-party-id': 't3,12',
      tagIds: Array.from({ length: 20 }, (_, index) => index + 1).join(),
      pendingFileAttachments: 'a,b',
    },
  });
});

it('gives a subtask the people of its task, unless it has its own', () => {
  const parent = { taskId: 7, parentAssignees: [{ type: 'user' as const, id: 12 }] };
  const people = (row: Parameters<typeof newSubtaskDraft>[1]) =>
    sent(
      buildSubtaskPayload(newSubtaskDraft('Call', row), parent, {
        customFields: [],
        pendingFiles: '',
      }),
    );
  const body = { content: 'Call', parentTaskId: 7, notify: false };
  for (const assignees of [[], [ANYONE]]) {
    expect(people({ assignees })).toEqual({
      'todo-item': { ...body, 'responsible-party-id': '12' },
    });
  }
  expect(people({ assignees: [{ type: 'user', id: 5 }] })).toEqual({
    'todo-item': { ...body, 'responsible-party-id': '5' },
  });
});

it('sends a personal task without images that nobody else can see', () => {
  const description = 'See ![plan](blob:file/1) and ![map](https://x.example/map.png)';
  const task = { ...NOTHING, name: 'Plant', dueDate: '2026-03-01', description };
  expect(sent(buildPersonalTask(task))).toEqual({
    task: {
      name: 'Plant',
      dueDate: '20260301',
      description: 'See  and ![map](https://x.example/map.png)',
    },
  });
});
