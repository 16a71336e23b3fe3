import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import type { Tasklist } from '@common/tasks/tasklists';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient, type AccountClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { useTasklists } from '@shared/tasks/useTasklists';
import { computed, reactive, ref, watch } from 'vue';
import { blankTemplateValues, type TaskForm, type TemplateValues } from '../form/task-form';
import { applyTemplate, readTemplate, type TemplateTaskAnswer } from './tasklist-template';
import { rememberTasklist, tasklistOf } from './remembered-places';

interface TemplateOptions {
  /** Puts into the form what the person hasn't. */
  fillIn: (change: () => void) => void;
  /** The service answers. */
  onLoaded: () => void;
}

/**
 * The task lists of the chosen project. One of them is chosen as soon as they are there, and its template
 * task fills the form where the person hasn't.
 */
export function useTasklistTemplate(form: TaskForm, { fillIn, onLoaded }: TemplateOptions) {
  const accounts = useAccountStore();
  const lists = useTasklists({ onLoaded: takeTasklists });
  const loads = createLatestOnly();
  const isReadingTemplate = ref(false);
  /** What the last template put into the form. */
  const templateValues = reactive(blankTemplateValues());

  function apply(template: Partial<TemplateValues>): void {
    Object.assign(templateValues, applyTemplate(form, templateValues, template));
  }

  function clear(): void {
    loads.cancel();
    isReadingTemplate.value = false;
    apply({});
  }

  async function load(tasklistId: string): Promise<void> {
    const isLatest = loads.start();
    isReadingTemplate.value = true;
    try {
      const client = apiClient.forAccount(accounts.currentAccount);
      const { response: list } = await client.get<{ tasklist?: { defaultTaskId?: ServiceId } }>(
        `/projects/api/v3/tasklists/${pathSegment(tasklistId)}.json`,
        { 'fields[tasklists]': 'id,defaultTaskId' },
      );
      if (!isLatest()) return;
      const taskId = list?.tasklist?.defaultTaskId;
      const template = isIdSet(taskId) ? await readTask(client, taskId) : {};
      if (!isLatest()) return;
      apply(template);
    } catch (error) {
      if (!isLatest()) return;
      const data = { tasklistId, error: messageOf(error) };
      void useLogger().error('QuickAddTask', 'Error loading tasklist defaults', data);
    }
    isReadingTemplate.value = false;
  }

  /** The list that was used last in this project, else its first one. */
  function takeTasklists(tasklists: readonly Tasklist[]): void {
    const { projectId } = form;
    const [first] = tasklists;
    if (first && tasklists.every((list) => `${list.projectId}` === projectId)) {
      const last = tasklistOf(projectId);
      const known = tasklists.find(({ id }) => `${id}` === last);
      fillIn(() => (form.tasklistId = `${(known ?? first).id}`));
    }
    onLoaded();
  }

  const loadTasklists = () => lists.load(form.taskType === 'project' ? form.projectId : null);

  watch(
    [() => form.taskType, () => form.projectId, () => accounts.currentAccount?.uuid],
    () => {
      lists.clear();
      void loadTasklists();
    },
    { immediate: true },
  );

  watch(
    () => form.tasklistId,
    (tasklistId) => {
      if (!tasklistId || !form.projectId) return clear();
      rememberTasklist(form.projectId, tasklistId);
      void load(tasklistId);
    },
  );

  return {
    templateValues,
    lists,
    loadTasklists,
    isReading: computed(() => lists.isLoading.value || isReadingTemplate.value),
    /** Asks again for the lists that the service didn't give. */
    readMissing: () => void (lists.loadError.value && loadTasklists()),
    clear,
  };
}

async function readTask(
  client: AccountClient,
  taskId: ServiceId,
): Promise<Partial<TemplateValues>> {
  const path = `/projects/api/v3/tasks/${pathSegment(taskId)}.json`;
  const query = { include: 'users,teams,tags' };
  const { response } = await client.get<TemplateTaskAnswer>(path, query);
  return readTemplate(response ?? {});
}
