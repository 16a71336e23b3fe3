import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import type { Tasklist } from '@common/tasks/tasklists';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { nextTick, reactive, watch } from 'vue';
import { blankTemplateValues, type TaskForm, type TemplateValues } from '../form/task-form';
import { applyTemplate, readTemplate, type TemplateTaskAnswer } from './tasklist-template';
import { keepTasklist, tasklistOf } from './remembered-places';

/** Fills the form from the template task of the chosen list, where the person hasn't. */
export function useTasklistTemplate(form: TaskForm) {
  const accounts = useAccountStore();
  const loads = createLatestOnly();
  /** What the last template put into the form. */
  const templateValues = reactive(blankTemplateValues());

  function apply(template: Partial<TemplateValues>): void {
    Object.assign(templateValues, applyTemplate(form, templateValues, template));
  }

  function clear(): void {
    loads.cancel();
    apply({});
  }

  async function load(tasklistId: string): Promise<void> {
    const isLatest = loads.start();
    try {
      const client = apiClient.forAccount(accounts.currentAccount);
      const { response: list } = await client.get<{ tasklist?: { defaultTaskId?: ServiceId } }>(
        `/projects/api/v3/tasklists/${pathSegment(tasklistId)}.json`,
        { 'fields[tasklists]': 'id,defaultTaskId' },
      );
      if (!isLatest()) return;
      const taskId = list?.tasklist?.defaultTaskId;
      if (!isIdSet(taskId)) return apply({});
      const path = `/projects/api/v3/tasks/${pathSegment(taskId)}.json`;
      const { response: task } = await client.get<TemplateTaskAnswer>(path, {
        include: 'users,teams,tags',
      });
      if (isLatest()) apply(readTemplate(task ?? {}));
    } catch (error) {
      if (!isLatest()) return;
      const data = { tasklistId, error: messageOf(error) };
      void useLogger().error('QuickAddTask', 'Error loading tasklist defaults', data);
    }
  }

  /** The list that was used last in this project, else its first one. */
  async function chooseTasklist(tasklists: readonly Tasklist[]): Promise<void> {
    const { projectId } = form;
    const [first] = tasklists;
    if (!first || tasklists.some((list) => `${list.projectId}` !== projectId)) return;
    await nextTick();
    if (form.projectId !== projectId) return;
    const last = tasklistOf(projectId);
    const known = tasklists.find(({ id }) => `${id}` === last);
    form.tasklistId = `${(known ?? first).id}`;
  }

  watch(
    () => form.tasklistId,
    (tasklistId) => {
      if (!tasklistId || !form.projectId) return clear();
      keepTasklist(form.projectId, tasklistId);
      void load(tasklistId);
    },
  );

  return { templateValues, chooseTasklist, clear };
}
