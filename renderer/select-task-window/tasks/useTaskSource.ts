import type { AccountRecord } from '@common/accounts/records';
import type { LoadError } from '@common/projects/load-error';
import { isSameId, pathSegment } from '@common/service/ids';
import type { ServiceTask } from '@common/tasks/records';
import { apiClient } from '@shared/api/api-client';
import { describeLoadError } from '@shared/kit/pickers/describe-load-error';
import { useProjectList } from '@shared/kit/pickers/useProjectList';
import {
  keepLastProject,
  keepLastTasklist,
  lastTasklistOf,
} from '@shared/log-form/remembered-choices';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { useTasklists } from '@shared/tasks/useTasklists';
import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import { readTaskPage, type StatusFilter } from './read-task-page';
import { normalizeTaskRow, type TaskRow } from './task-row';

const COMPONENT = 'SelectTaskWindow';
const MOST_TASKLISTS = 5000;
const TASKS_A_PAGE = 50;

interface TaskSourceOptions {
  account: AccountRecord | null;
  /** With the first projects there, and those that take no time. */
  onProjects: (blockedIds: ReadonlySet<string>) => void;
}

/** Where tasks are chosen from: a project that takes time, one of its task lists, and its tasks. */
export function useTaskSource({ account, onProjects }: TaskSourceOptions) {
  const logger = useLogger();
  const accountUuid = account?.uuid ?? '';

  const projectId = ref('');
  const tasklistId = ref('');
  const status = ref<StatusFilter>('active');
  const tasks = shallowRef<TaskRow[]>([]);
  const tasksError = ref<LoadError | null>(null);
  const isLoadingTasks = ref(false);
  /** How many pages the whole list took; 0 until it is there. */
  const pagesLoaded = ref(0);

  const projectList = useProjectList({
    component: COMPONENT,
    filter: () => ({ timeLoggingOnly: true }),
    onFirstPage: (_projects, blockedIds) => onProjects(blockedIds),
  });
  const projectsError = computed(() =>
    account
      ? projectList.loadError.value
      : describeLoadError(new Error('No account selected'), 'projects'),
  );
  const lists = useTasklists({ component: COMPONENT, pageSize: MOST_TASKLISTS });
  const taskLoads = createLatestOnly();
  onScopeDispose(taskLoads.cancel);

  const project = computed(() =>
    projectList.projects.find(({ id }) => isSameId(id, projectId.value)),
  );
  /** An open project may be missing in the list, which then knows its name from its tasks. */
  const shownProjects = computed(() => {
    const name = project.value ? '' : tasks.value[0]?.['project-name'];
    const { projects } = projectList;
    return name ? [{ id: projectId.value, name, company: null }, ...projects] : projects;
  });
  const toRow = (task: ServiceTask): TaskRow => normalizeTaskRow(task, project.value);

  function emptyTasks(): void {
    taskLoads.cancel();
    tasks.value = [];
    tasksError.value = null;
    isLoadingTasks.value = false;
    pagesLoaded.value = 0;
  }

  /** Shows another project, and the task list that was chosen last when it is one of it. */
  async function openProject(id: string): Promise<void> {
    projectId.value = id;
    tasklistId.value = '';
    emptyTasks();
    lists.clear();
    if (!id) return;
    keepLastProject(accountUuid, id);
    await loadTasklists();
  }

  async function loadTasklists(): Promise<void> {
    const id = projectId.value;
    await lists.load(id);
    if (projectId.value !== id || tasklistId.value) return;
    const last = lastTasklistOf(accountUuid);
    if (lists.tasklists.value.some((list) => isSameId(list.id, last))) await openTasklist(last);
  }

  async function openTasklist(id: string): Promise<void> {
    tasklistId.value = id;
    if (id) keepLastTasklist(accountUuid, id);
    await loadTasks();
  }

  /** Page after page; the rows of each show as soon as they are there. */
  async function loadTasks(): Promise<void> {
    emptyTasks();
    if (!tasklistId.value) return;
    const isLatest = taskLoads.start();
    isLoadingTasks.value = true;
    try {
      const client = apiClient.forAccount(account);
      const path = `tasklists/${pathSegment(tasklistId.value)}`;
      let pages = 1;
      for (let page = 1; page <= pages; page += 1) {
        const wanted = { page, pageSize: TASKS_A_PAGE, filter: status.value };
        const answer = await readTaskPage(client, path, wanted);
        if (!isLatest()) return;
        tasks.value = [...tasks.value, ...answer.tasks.map(toRow)];
        pages = answer.pages;
      }
      pagesLoaded.value = pages;
    } catch (error) {
      if (!isLatest()) return;
      void logger.error(COMPONENT, 'Error loading tasks', { error: String(error) });
      tasksError.value = describeLoadError(error, 'tasks');
    }
    isLoadingTasks.value = false;
  }

  return {
    projectId,
    tasklistId,
    status,
    project,
    projects: projectList.projects,
    shownProjects,
    isLoadingProjects: projectList.isLoading,
    /** After the first ones. */
    areProjectsComing: projectList.isGrowing,
    projectsError,
    loadProjects: projectList.load,
    tasklists: lists.tasklists,
    isLoadingTasklists: lists.isLoading,
    tasklistsError: lists.loadError,
    loadTasklists,
    tasks,
    tasksError,
    isLoadingTasks,
    pagesLoaded,
    loadTasks,
    openProject,
    openTasklist,
    toRow,
  };
}

export type TaskSource = ReturnType<typeof useTaskSource>;
