import type { AssigneeRef } from '@common/tasks/assignees';
import type { CustomFieldDef } from '@common/tasks/custom-fields';
import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import type { TaskTag } from '@common/tasks/tags';
import { getTodayStr } from '@common/time/local-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createRowFromLine } from '../../renderer/quick-add-task-window/subtasks/row-from-line';
import { HEBREW_NAME, LONG_TEXT } from './texts';

const FIELDS: CustomFieldDef[] = (['text-short', 'number-integer'] as const).map((type, index) => ({
  id: index + 1,
  name: index ? 'Units' : 'Order number',
  type,
  required: index === 0,
  description: '',
  currencyCode: '',
  options: {},
}));
const PEOPLE = [HEBREW_NAME, 'Ben', 'Aiko', 'Zoë', 'Mateo'].map<AssigneeRef>(
  (firstName, index) => ({ type: 'user', id: index + 10, firstName, lastName: 'Berg' }),
);
const COLOURS = ['#2563eb', '#ffd60a', null];
const TAGS = ['Design', HEBREW_NAME, LONG_TEXT].map<TaskTag>((name, index) => ({
  id: index + 1,
  name,
  color: COLOURS[index] ?? null,
  projectId: 0,
}));

/** A subtask with every field set. */
export const fullSubtask = (content: string, more?: Partial<SubtaskDraft>): SubtaskDraft =>
  newSubtaskDraft(content, {
    assignees: PEOPLE,
    tags: TAGS,
    startDate: '2026-05-10',
    dueDate: getTodayStr(),
    priority: 'high',
    estimatedTime: 90,
    note: 'Ask the workshop first.',
    ...more,
  });

/** What the window tells the list of its form, on the sample site. */
export function sampleForm(rows: () => readonly SubtaskDraft[]) {
  const accounts = useAccountStore();
  const clientFor = () => apiClient.forAccount(accounts.currentAccount);
  const dateFormat = 'DD/MM/YYYY';
  return {
    projectId: 1,
    assigneeItemId: 1,
    dateFormat,
    customFields: FIELDS,
    canAttach: true,
    clientFor,
    rowFromLine: createRowFromLine({
      rows,
      clientFor,
      projectId: () => 1,
      assigneeScope: () => ({ itemType: 'project', itemId: 1 }),
      dateFormat: () => dateFormat,
    }),
  };
}
