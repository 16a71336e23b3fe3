import type { AccountRecord } from '@common/accounts/records';
import { projectDisplayName } from '@common/projects/projects-page';
import { isIdSet } from '@common/service/ids';
import type { GuessSource, ProjectGuess } from '@common/time-assistant/records/guesses';
import { apiClient } from '@shared/api/api-client';
import { readTask } from '@shared/tasks/read-task';
import { readProject } from '@shared/timers/service/read-project';
import { shallowReactive } from 'vue';
import { projectNameOf } from '../ai/task-candidates';

/** What the service says of a task or project that a guess names by its id. */
type GuessTarget = Required<
  Pick<ProjectGuess, 'projectId' | 'projectName' | 'taskId' | 'taskName'>
>;

const MOST_TARGETS = 300;
/** They know an id from an address or a branch, and nothing else. */
const SOURCES_TO_LOOK_UP: readonly GuessSource[] = ['link', 'tab', 'branch'];

/** Undefined while the service is being asked, null when it knows none. In the order of the answers. */
const targets = shallowReactive(new Map<string, GuessTarget | null | undefined>());

export const needsLookUp = ({ source, taskId, projectId }: ProjectGuess): boolean =>
  SOURCES_TO_LOOK_UP.includes(source) && Boolean(taskId || projectId);

const keyOf = ({ uuid }: AccountRecord, { taskId, projectId }: ProjectGuess): string =>
  `${uuid}|${taskId ? `task|${taskId}` : `project|${projectId}`}`;

function keep(key: string, target: GuessTarget | null | undefined): void {
  targets.delete(key);
  targets.set(key, target);
  for (const oldest of targets.keys()) {
    if (targets.size <= MOST_TARGETS) break;
    targets.delete(oldest);
  }
}

/** Asks once for each task and project; what couldn't be read isn't asked for again. */
export async function lookupGuessTarget(
  account: AccountRecord,
  guess: ProjectGuess,
): Promise<void> {
  const key = keyOf(account, guess);
  if (targets.has(key)) return;
  keep(key, undefined);
  keep(key, await readTarget(account, guess).catch(() => null));
}

async function readTarget(
  account: AccountRecord,
  { taskId, projectId }: ProjectGuess,
): Promise<GuessTarget | null> {
  const client = apiClient.forAccount(account);
  const quietly: Pick<typeof client, 'get'> = {
    get: (url, data) => client.get(url, data, null, false),
  };
  if (taskId) {
    const task = await readTask(quietly, taskId);
    if (!task || !isIdSet(task.id) || !isIdSet(task['project-id'])) return null;
    return {
      projectId: `${task['project-id']}`,
      projectName: projectNameOf(task) || null,
      taskId: `${task.id}`,
      taskName: task.content || null,
    };
  }
  const project = projectId ? await readProject(quietly, projectId) : null;
  if (!project || !isIdSet(project.id)) return null;
  return {
    projectId: `${project.id}`,
    projectName: project.name ? projectDisplayName(project) : null,
    taskId: null,
    taskName: null,
  };
}

/**
 * The guess as the service names it: null when it is none, undefined as long as the answer is on its
 * way.
 */
export function lookedUpGuess(
  account: AccountRecord,
  guess: ProjectGuess,
): ProjectGuess | null | undefined {
  const target = targets.get(keyOf(account, guess));
  if (!target) return target;
  const { taskId, projectId } = guess;
  const isElsewhere = taskId && projectId && target.projectId !== projectId;
  return isElsewhere ? null : { ...guess, ...target };
}
