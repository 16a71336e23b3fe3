import type { AccountRecord } from '@common/accounts/records';
import { toAIError } from '@common/ai/errors';
import { pathSegment } from '@common/service/ids';
import { useAIWriting } from '@shared/ai/useAIWriting';
import { apiClient } from '@shared/api/api-client';
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue';
import { EMPTY_FILTER, type TaskSearchFilter } from '../search/search-filter';
import { readTaskPage, type StatusFilter } from '../tasks/read-task-page';
import type { TaskRow } from '../tasks/task-row';
import type { TaskSource } from '../tasks/useTaskSource';
import { parseTaskSearchAnswer, type TaskSearchResult } from './task-search-answer';
import { buildTaskSearchPrompt, fitTasksToBudget, type NamedTask } from './task-search-prompt';

const MOST_TASKS = 250;
const NOT_UNDERSTOOD =
  "The AI couldn't turn that into a search. Try other words, or use keyword search.";

interface AskSearchOptions {
  account: AccountRecord | null;
  source: TaskSource;
  /** Takes what the AI made of the question. */
  filter: Ref<TaskSearchFilter>;
  /** The letters typed in keyword mode. */
  text: Ref<string>;
}

/** The person describes a task in their own words, and the site's AI turns that into a search. */
export function useAskSearch({ account, source, filter, text }: AskSearchOptions) {
  const { aiAvailable, askAI } = useAIWriting();
  const { projectId, tasklistId, status } = source;

  const isOn = ref(false);
  const question = ref('');
  const isAsking = ref(false);
  const error = ref('');
  const note = ref('');
  /** Tasks of the whole project, and the ids of those that the AI chose; null before it chose. */
  const pool = shallowRef<TaskRow[]>([]);
  const chosenIds = shallowRef<ReadonlySet<string> | null>(null);
  let run: AbortController | null = null;
  /** What the AI is asked. */
  let asked = '';

  /** A refusal can end the AI here, and is still to be read. */
  const isAskMode = computed(
    () => isOn.value && (aiAvailable.value || isAsking.value || error.value !== ''),
  );
  const isProjectWide = computed(() => projectId.value !== '' && !tasklistId.value);
  /** What the AI found in the project; null while a task list or nothing is searched. */
  const found = computed(() => {
    const ids = chosenIds.value;
    if (!ids || tasklistId.value) return null;
    return pool.value.filter((task) => ids.has(`${task.id}`) && fitsStatus(task));
  });

  function fitsStatus({ completed }: TaskRow): boolean {
    return status.value === 'all' || (completed === true) === (status.value === 'completed');
  }

  function stop(): void {
    run?.abort();
    run = null;
    isAsking.value = false;
  }

  function clear(): void {
    stop();
    pool.value = [];
    chosenIds.value = null;
    note.value = '';
  }

  function toggle(): void {
    isOn.value = !isOn.value;
    error.value = '';
    clear();
  }

  async function ask(): Promise<void> {
    const wanted = question.value.trim();
    // Other words take the place of those that are still being searched for.
    if (!wanted || (isAsking.value && wanted === asked)) return;
    stop();
    asked = wanted;
    const own = new AbortController();
    run = own;
    isAsking.value = true;
    error.value = '';
    note.value = '';
    try {
      const context = {
        projectNames: source.projects.map(({ name }) => name),
        tasklistNames: source.tasklists.value.map(({ name }) => name),
        today: new Date(),
      };
      const searched = isProjectWide.value ? await readProject(status.value) : null;
      if (run !== own) return;
      const { tasks, isCut } = searched
        ? fitTasksToBudget(wanted, context, searched.candidates, searched.hasMore)
        : { tasks: [], isCut: false };
      const prompt = buildTaskSearchPrompt(wanted, context, tasks);
      const answer = await askAI(prompt, { signal: own.signal, account });
      if (run !== own) return;
      const result = parseTaskSearchAnswer(answer, source.projects, tasks);
      if (!result) {
        error.value = NOT_UNDERSTOOD;
        return;
      }
      const isHere = otherProjectOf(result) === null;
      const completed = searched && isHere && isWidening(result) ? await readCompleted() : [];
      if (run !== own) return;
      // From here on a change of the project is the search's own.
      run = null;
      isAsking.value = false;
      apply(result);
      if (!searched || !isHere) return;
      pool.value = [...searched.rows, ...completed];
      chosenIds.value = new Set([...result.taskIds, ...completed.map(({ id }) => `${id}`)]);
      if (isCut) note.value = cutNote(tasks);
    } catch (failure) {
      if (run === own) error.value = toAIError(failure).message;
    } finally {
      if (run === own) stop();
    }
  }

  async function readProject(filter: StatusFilter) {
    const path = `projects/${pathSegment(projectId.value)}`;
    const wanted = { page: 1, pageSize: MOST_TASKS, filter };
    const { tasks, pages } = await readTaskPage(apiClient.forAccount(account), path, wanted);
    const rows = tasks.map(source.toRow);
    const candidates = rows.map(({ id, content }) => ({ id, name: content }));
    return { rows, candidates, hasMore: pages > 1 };
  }

  /** The AI saw none of them: of these, the words of the search choose. */
  const readCompleted = async () => (await readProject('completed')).rows;

  const isWidening = ({ includeCompleted }: TaskSearchResult) =>
    includeCompleted && status.value === 'active';

  /** Where the search goes on; null when it stays in this project. */
  const otherProjectOf = ({ projectId: named }: TaskSearchResult) =>
    named === projectId.value ? null : named;

  function apply(result: TaskSearchResult): void {
    const { taskIds: _taskIds, includeCompleted: _includeCompleted, ...wanted } = result;
    const otherProject = otherProjectOf(result);
    const widens = isWidening(result);
    filter.value = {
      ...EMPTY_FILTER,
      ...wanted,
      source: 'ai',
      previousProjectId: projectId.value || null,
      includeCompleted: widens,
      previousFilter: status.value,
    };
    text.value = '';
    if (widens) status.value = 'all';
    if (otherProject) void source.openProject(otherProject);
    else if (widens) void source.loadTasks();
  }

  // An answer for another place would list what isn't there.
  watch([projectId, tasklistId], clear, { flush: 'sync' });
  watch([question, text], () => (error.value = ''));
  onScopeDispose(stop);

  return {
    aiAvailable,
    isAskMode,
    question,
    isAsking,
    error,
    note,
    found,
    isProjectWide,
    toggle,
    ask,
    /** Drops the answer that is still to come. */
    stop,
  };
}

export type AskSearch = ReturnType<typeof useAskSearch>;

function cutNote({ length }: readonly NamedTask[]): string {
  return `Searched the first ${length} tasks of this project. Choose a task list to search the rest.`;
}
