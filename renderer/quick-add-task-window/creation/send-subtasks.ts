import type { SubtaskDraft } from '@common/tasks/subtasks';
import { maybeSavedMessage } from '@shared/api/api-error';
import { subtaskErrorText } from './create-error-message';
import { createOutcome, stopsRemainingSubtasks } from './create-outcome';
import { newTaskId, type TaskReply } from './created-task';

/**
 * Sends rows under a created task, one at a time and in their order. Each row tells what became of it;
 * after a failure that the next one would meet as well, the others stay unsent.
 */
export async function sendSubtasks(
  rows: readonly SubtaskDraft[],
  send: (row: SubtaskDraft) => Promise<TaskReply>,
): Promise<void> {
  for (const row of rows) Object.assign(row, { status: 'pending', error: '' });
  let stopReason = '';
  for (const row of rows) {
    if (stopReason) {
      markUnsent(row, stopReason);
      continue;
    }
    Object.assign(row, { status: 'creating', notSent: false });
    try {
      const taskId = newTaskId(await send(row));
      Object.assign(row, { status: 'created', taskId, error: '' });
    } catch (error) {
      row.status = createOutcome(error);
      const isUncertain = row.status === 'uncertain';
      row.error = isUncertain ? maybeSavedMessage('The subtask') : subtaskErrorText(error);
      if (stopsRemainingSubtasks(error, row.status)) {
        stopReason = `an earlier subtask ${isUncertain ? 'got no answer' : 'failed'}.`;
      }
    }
  }
}

export function markUnsent(row: SubtaskDraft, reason: string): void {
  Object.assign(row, { status: 'failed', notSent: true, error: `Not sent: ${reason}` });
}
