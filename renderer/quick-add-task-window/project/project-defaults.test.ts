import { newSubtaskDraft } from '@common/tasks/subtasks';
import { expect, it } from 'vitest';
import { blankTemplateValues, emptyTaskForm, type TemplateValues } from '../form/task-form';
import { leaveProject } from './leave-project';
import { isNotifiedByDefault } from './notify-default';
import { applyTemplate, changedTemplateFields, readTemplate } from './tasklist-template';

const TODAY = new Date(2026, 2, 30, 15);
const tag = (id: number, projectId: number) => ({ id, name: `${id}`, color: null, projectId });

it('reads a template relative to today', () => {
  const template = readTemplate(
    {
      task: {
        assignees: [
          { id: 4, type: 'users' },
          { id: 4, type: 'teams' },
        ],
        priority: 'high',
        startDate: '2020-01-01T00:00:00Z',
        startDateOffset: -1,
        dueDate: '2020-01-05T00:00:00Z',
        dueDateOffset: 3,
        tags: [{ id: 9 }, { id: 9 }],
      },
      included: { users: { 4: { firstName: 'Ada' } }, tags: { 9: { name: 'Urgent' } } },
    },
    TODAY,
  );
  expect(template).toMatchObject({
    assignees: [
      { type: 'user', id: 4, firstName: 'Ada' },
      { type: 'team', id: 4 },
    ],
    priority: 'high',
    startDate: '',
    dueDate: '2026-04-02',
    tags: [{ id: 9, name: 'Urgent' }],
  });
});

it('lets a template replace another one, but nothing of the person’s', () => {
  const form = emptyTaskForm();
  const apply = (values: TemplateValues, template: Partial<TemplateValues>) =>
    applyTemplate(form, values, template);
  let values = apply(blankTemplateValues(), { priority: 'high', description: 'Steps' });
  expect(changedTemplateFields(form, values)).toEqual([]);
  form.priority = 'low';
  values = apply(values, { priority: 'medium', startDate: '2026-04-05', dueDate: '2026-04-01' });
  expect(form).toMatchObject({ priority: 'low', description: '', dueDate: '2026-04-01' });
  // Dates that the template itself has in the wrong order are no choice of the person either.
  expect(changedTemplateFields(form, values)).toEqual(['priority']);
  apply(values, {});
  expect(form).toMatchObject({ priority: 'low', startDate: '', dueDate: '' });
});

it.each([
  ['dueDate', '2026-04-03', { startDate: '2026-04-10' }],
  ['startDate', '2026-04-10', { dueDate: '2026-04-03' }],
] as const)('moves no %s that the person chose', (field, date, template) => {
  const form = { ...emptyTaskForm(), [field]: date };
  const values = applyTemplate(form, blankTemplateValues(), template);
  expect(form).toMatchObject({ startDate: date, dueDate: date });
  expect(changedTemplateFields(form, values)).toEqual([field]);
});

it('takes along what another project knows, and tells what it doesn’t', () => {
  const row = newSubtaskDraft('Call', { assignees: [{ type: 'user', id: 5 }] });
  const form = {
    ...emptyTaskForm(),
    projectId: '2',
    tags: [tag(1, 0), tag(2, 1)],
    customFieldValues: { 7: 'A-17' },
    subtasks: [row],
  };
  expect(leaveProject(form, blankTemplateValues())).toEqual([
    'The custom field values you entered were cleared: each project has its own fields.',
    'Tags from the other project were removed.',
    'Subtask people, tags and custom fields from the other project were cleared.',
  ]);
  expect(form).toMatchObject({ tags: [{ id: 1 }], customFieldValues: {} });
  expect(row.assignees).toEqual([]);
  expect(leaveProject(form, blankTemplateValues())).toEqual([]);

  // A tag of the template goes without a word.
  form.tags = [tag(2, 1)];
  expect(leaveProject(form, { ...blankTemplateValues(), tags: [tag(2, 1)] })).toEqual([]);
});

it.each([
  ['nobody', [], false],
  ['anyone', [{ type: 'user', id: 0 }], false],
  ['only me', [{ type: 'user', id: 12 }], false],
  ['a team with my id', [{ type: 'team', id: 12 }], true],
  [
    'me and another one',
    [
      { type: 'user', id: 12 },
      { type: 'user', id: 3 },
    ],
    true,
  ],
] as const)('notifies %s by default: %s', (_name, people, isNotified) => {
  expect(isNotifiedByDefault(people, true, 12)).toBe(isNotified);
  expect(isNotifiedByDefault(people, false, 12)).toBe(false);
});
