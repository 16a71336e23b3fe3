import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import { estimateMinutesOf, timerFieldsOf } from '@common/tasks/timer-fields';
import type { TimerRecord } from '@common/timers/records';
import type { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { readTask } from '@shared/tasks/read-task';
import { log } from '../log';
import { UNNAMED } from '../timer-record';
import { readProject } from './read-project';

type AccountStore = Pick<ReturnType<typeof useAccountStore>, 'currentAccount'>;

/** Names what a timer of the service runs for. What can't be read leaves the fields as they are. */
export async function enrichTimerWithTaskDetails<Fields extends Partial<TimerRecord>>(
  fields: Fields,
  { currentAccount }: AccountStore,
): Promise<Fields> {
  const { taskId } = fields;
  if (!isIdSet(taskId) || !currentAccount) return fields;
  try {
    // A timer can outlive its task.
    const client = apiClient.forAccount(currentAccount);
    const task = await readTask(client, taskId, { showError: false });
    if (!task) return fields;
    const { name, task: taskName, project, tasklist, company } = timerFieldsOf(task);
    return {
      ...fields,
      ...{ name, task: taskName, project, tasklist, company },
      estimateMins: estimateMinutesOf(task),
      taskStatus: task.completed === true ? 'completed' : null,
    };
  } catch (error) {
    const data = { taskId, error: messageOf(error) };
    log.error('Error enriching timer with task details', data);
    return fields;
  }
}

const nameWithoutTask = ({ description = '', project = '' }: Partial<TimerRecord>): string =>
  description.trim().split('\n')[0] || project;

/** A timer that runs for no task, or for one that is gone, goes by its description or its project. */
export async function nameServiceTimer<Fields extends Partial<TimerRecord>>(
  fields: Fields,
  accounts: AccountStore,
): Promise<Fields> {
  const detailed = await enrichTimerWithTaskDetails(fields, accounts);
  const { currentAccount } = accounts;
  const { name, projectId } = detailed;
  if (name || !currentAccount) return detailed;
  const found = isIdSet(projectId)
    ? await readProject(apiClient.forAccount(currentAccount), projectId).catch(() => null)
    : null;
  const ofProject = { project: found?.name ?? '', company: found?.company?.name ?? '' };
  return { ...detailed, ...ofProject, name: nameWithoutTask({ ...detailed, ...ofProject }) };
}

/** What a timer lacks whose task couldn't be read when it came. A name of the person's own stays. */
export async function missingTaskDetails(
  timer: TimerRecord,
  accounts: AccountStore,
): Promise<Partial<TimerRecord>> {
  const { taskId, task, taskStatus } = timer;
  if (task || taskStatus || !isIdSet(taskId)) return {};
  const asked: Partial<TimerRecord> = { taskId };
  const { name, ...details } = await enrichTimerWithTaskDetails(asked, accounts);
  if (!details.task || timer.task) return {};
  const isStopgap = timer.name === (nameWithoutTask(timer) || UNNAMED);
  return { ...details, ...(isStopgap && { name }) };
}
