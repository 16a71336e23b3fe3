import type { AccountRecord } from '@common/accounts/records';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { SelectTaskRequest } from '@common/tasks/records';
import { lastProjectOf } from '@shared/log-form/remembered-choices';
import { createLatestOnly } from '@shared/page/latest-only';
import { computed, ref, shallowRef, watch } from 'vue';
import { useAskSearch } from './ask/useAskSearch';
import { EMPTY_FILTER, filterFromText, type Chip } from './search/search-filter';
import { listTasks, OWN_ORDER, type SortColumn } from './tasks/list-tasks';
import type { StatusFilter } from './tasks/read-task-page';
import type { TaskRow } from './tasks/task-row';
import { useTaskSource } from './tasks/useTaskSource';

/** The tasks that the window lists, what narrows them, and the one that is selected. */
export function useTaskSearch(account: AccountRecord | null, request: SelectTaskRequest) {
  const filter = ref(EMPTY_FILTER);
  /** Typed letters of the name. */
  const text = ref('');
  const sorting = ref(OWN_ORDER);
  const selected = shallowRef<TaskRow | null>(null);
  /** Selected as soon as it is there. */
  let awaitedId: ServiceId | null = null;
  let { searchText } = request;
  /** What would lead elsewhere, once its answer is there. */
  const followUps = createLatestOnly();

  const source = useTaskSource({ account, onProjects: openFirstProject });
  const { projectId, tasklistId, status } = source;
  const ask = useAskSearch({ account, source, filter, text });

  const listed = computed(() =>
    listTasks(ask.found.value ?? source.tasks.value, {
      text: text.value,
      filter: filter.value,
      sorting: sorting.value,
    }),
  );

  /** What the opener asked for goes first, then what its words name, then the last choice. */
  function openFirstProject(blockedIds: ReadonlySet<string>): void {
    const isAsked = isIdSet(request.projectId);
    if (searchText?.trim())
      filter.value = filterFromText(searchText, isAsked ? [] : source.projects);
    searchText = undefined;
    const first = isAsked ? request.projectId : filter.value.projectId;
    const id = projectId.value || first || lastProject(blockedIds);
    if (id) void source.openProject(`${id}`);
  }

  /** One that has been archived since, say, isn't offered any more. */
  function lastProject(blockedIds: ReadonlySet<string>): string {
    const last = lastProjectOf(account?.uuid ?? '');
    const isListed = source.projects.some(({ id }) => isSameId(id, last));
    const mayFollow = source.areProjectsComing.value && !blockedIds.has(last);
    return isListed || mayFollow ? last : '';
  }

  /** The person has chosen for themselves: whatever they waited for before comes too late. */
  function endFollowUps(): void {
    followUps.cancel();
    ask.stop();
    awaitedId = null;
  }

  function pickProject(id: string): void {
    endFollowUps();
    text.value = '';
    void source.openProject(id);
  }

  function pickTasklist(id: string): void {
    endFollowUps();
    text.value = '';
    void source.openTasklist(id);
  }

  function pickStatus(wanted: StatusFilter): void {
    endFollowUps();
    text.value = '';
    selected.value = null;
    status.value = wanted;
    void source.loadTasks();
  }

  function sortBy(column: SortColumn): void {
    const { column: former, isDescending } = sorting.value;
    sorting.value = { column, isDescending: column === former && !isDescending };
  }

  function removeChip(chip: Chip): void {
    const { keywords, previousProjectId, previousFilter } = filter.value;
    if (chip.kind === 'keyword') {
      const others = keywords.filter((word) => word !== chip.keyword);
      filter.value = { ...filter.value, keywords: others };
    } else if (chip.kind === 'due') {
      filter.value = { ...filter.value, dueWithinDays: null };
    } else if (chip.kind === 'completed') {
      filter.value = { ...filter.value, includeCompleted: false };
      pickStatus(previousFilter ?? 'active');
    } else {
      filter.value = { ...filter.value, projectId: null, projectName: '' };
      pickProject(previousProjectId ?? '');
    }
  }

  function select(task: TaskRow): void {
    if (task.logTimeBlocked) return;
    endFollowUps();
    selected.value = task;
  }

  /** Selects the next task below, or above, on which time can be logged. */
  function moveSelection(step: 1 | -1): void {
    const place = selected.value ? listed.value.indexOf(selected.value) : -1;
    const rest =
      step === 1 ? listed.value.slice(place + 1) : listed.value.slice(0, Math.max(0, place));
    const isFree = (task: TaskRow) => !task.logTimeBlocked;
    const next = step === 1 ? rest.find(isFree) : rest.findLast(isFree);
    if (next) select(next);
  }

  /** Goes where a task is, and selects it when it is listed there. */
  function showTask(task: Pick<TaskRow, 'id' | 'project-id' | 'todo-list-id'>): void {
    endFollowUps();
    text.value = '';
    awaitedId = task.id;
    const [project, tasklist] = [`${task['project-id'] ?? ''}`, `${task['todo-list-id'] ?? ''}`];
    if (project !== projectId.value) void source.openProject(project);
    else if (tasklist !== tasklistId.value) void source.openTasklist(tasklist);
    else void source.loadTasks();
  }

  watch(
    projectId,
    (id) => {
      if (id !== filter.value.projectId)
        filter.value = { ...filter.value, projectId: null, projectName: '' };
    },
    { flush: 'sync' },
  );
  watch([text, ask.question], followUps.cancel, { flush: 'sync' });
  watch(ask.isAsking, (isAsking) => isAsking && followUps.cancel(), { flush: 'sync' });
  watch(status, (wanted) => {
    if (wanted !== 'all') filter.value = { ...filter.value, includeCompleted: false };
  });
  watch(listed, (tasks) => {
    if (selected.value && !tasks.includes(selected.value)) selected.value = null;
  });
  watch(source.tasks, (tasks) => {
    const awaited = tasks.find(({ id }) => isSameId(id, awaitedId));
    if (!awaited) return;
    // It was created because the search had found nothing, which mustn't hide it.
    if (!listed.value.includes(awaited)) {
      filter.value = { ...filter.value, keywords: [], dueWithinDays: null };
    }
    if (!listed.value.includes(awaited)) return;
    awaitedId = null;
    if (!awaited.logTimeBlocked) selected.value = awaited;
  });
  watch(source.pagesLoaded, (pages) => {
    if (pages) awaitedId = null;
    // A list that came in one piece: most often the first task is the wanted one.
    if (pages === 1 && !selected.value) {
      selected.value = listed.value.find((task) => !task.logTimeBlocked) ?? null;
    }
  });

  const emptyText = computed(() => {
    const { isLoadingProjects, projectsError, tasklistsError, tasklists, pagesLoaded } = source;
    if (isLoadingProjects.value || projectsError.value || tasklistsError.value) return '';
    if (listed.value.length) return '';
    if (!projectId.value) return 'Choose a project to see its tasks.';
    if (!tasklistId.value) {
      if (ask.found.value) {
        return 'The AI found no matching tasks. Try other words, or choose a task list.';
      }
      if (!tasklists.value.length) return '';
      return ask.aiAvailable.value
        ? 'Choose a task list to see its tasks, or use Ask to search the whole project.'
        : 'Choose a task list to see its tasks.';
    }
    if (!pagesLoaded.value) return '';
    if (source.tasks.value.length) return 'No tasks match your search.';
    return status.value === 'all'
      ? 'No tasks in this task list.'
      : `No ${status.value} tasks in this task list.`;
  });

  return {
    source,
    ask,
    filter,
    text,
    sorting,
    listed,
    selected,
    emptyText,
    pickProject,
    pickTasklist,
    pickStatus,
    sortBy,
    removeChip,
    select,
    moveSelection,
    showTask,
    /** Answers whether the person has neither chosen nor typed anything since. */
    followUp: followUps.start,
  };
}
