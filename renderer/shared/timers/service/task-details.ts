import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment } from '@common/service/ids';
import type { TimerRecord } from '@common/timers/records';
import type { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { log } from '../log';

type AccountStore = Pick<ReturnType<typeof useAccountStore>, 'currentAccount'>;

/** A task as the first version of the service's API gives it. */
interface TodoItem {
  content?: string;
  'project-name'?: string;
  'todo-list-name'?: string;
  'company-name'?: string;
  'estimated-minutes'?: number | string;
  completed?: boolean;
}

/** Names what a timer of the service runs for. What can't be read leaves the fields as they are. */
export async function enrichTimerWithTaskDetails<Fields extends Partial<TimerRecord>>(
  fields: Fields,
  { currentAccount }: AccountStore,
): Promise<Fields> {
  const { taskId } = fields;
  if (!isIdSet(taskId) || !currentAccount) return fields;
  try {
    const client = apiClient.forAccount(currentAccount);
    const { response } = await client.get<{ 'todo-item'?: TodoItem }>(
      `tasks/${pathSegment(taskId)}.json`,
    );
    const task = response?.['todo-item'];
    if (!task) return fields;
    return {
      ...fields,
      name: task.content ?? '',
      task: task.content ?? '',
      project: task['project-name'] ?? '',
      tasklist: task['todo-list-name'] ?? '',
      company: task['company-name'] ?? '',
      estimateMins: Number.parseInt(String(task['estimated-minutes']), 10) || 0,
      taskStatus: task.completed === true ? 'completed' : null,
    };
  } catch (error) {
    const data = { taskId, error: messageOf(error) };
    log.error('Error enriching timer with task details', data);
    return fields;
  }
}
