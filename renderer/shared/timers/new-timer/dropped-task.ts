import type { AccountRecord } from '@common/accounts/records';
import { accountOwnsUrl, taskIdFromUrl } from '@common/timers/timer-target';
import { isRecord } from '@common/values/is-record';

/** A task that was dropped; of the current account when it names none. */
export interface DroppedTask {
  taskId: string;
  account: AccountRecord | null;
}

const WHOLE_NUMBER = /^[1-9]\d*$/;

export const TASK_TYPE = 'lumivane/task';

/** Reads what a drag carries, the surest source first. */
export function droppedTask(
  data: Pick<DataTransfer, 'getData'>,
  accounts: readonly AccountRecord[],
): DroppedTask | null {
  const taskId = idInTask(data.getData(TASK_TYPE));
  if (taskId) return { taskId, account: null };
  const link = data.getData('text/uri-list') || data.getData('text/plain');
  const markedLink = /href\s*=\s*["']([^"']*)["']/i.exec(data.getData('text/html'))?.[1] ?? '';
  // The name of a task that was marked and dragged holds its link only in the markup.
  return linkedTask(link.trim(), accounts) ?? linkedTask(markedLink.trim(), accounts);
}

/** Any page can drag data of this type, so only a plain id counts. */
function idInTask(json: string): string | null {
  if (!json) return null;
  try {
    const task: unknown = JSON.parse(json);
    const id = isRecord(task) ? String(task.id) : '';
    return WHOLE_NUMBER.test(id) ? id : null;
  } catch (error) {
    console.error('Error parsing lumivane/task data:', error);
    return null;
  }
}

function linkedTask(link: string, accounts: readonly AccountRecord[]): DroppedTask | null {
  const taskId = taskIdFromUrl(link);
  const account = accounts.find((known) => accountOwnsUrl(known, link));
  return taskId && account ? { taskId, account } : null;
}
