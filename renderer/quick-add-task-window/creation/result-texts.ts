import type { SubtaskDraft } from '@common/tasks/subtasks';
import type { CreatedTask } from './created-task';

const plural = (count: number, one: string, more: string) => (count === 1 ? one : more);

export const countOf = (rows: readonly SubtaskDraft[], status: SubtaskDraft['status']): number =>
  rows.filter((row) => row.status === status).length;

/** Shown while the task stands and something is still to be said about its subtasks. */
export function resultLine(
  { taskName, taskId }: Pick<CreatedTask, 'taskName' | 'taskId'>,
  rows: readonly SubtaskDraft[],
): string {
  const name = `"${taskName}"`;
  if (taskId === null) {
    return `${name} was created, but Lumivane didn't say its id, so its subtasks couldn't be added. Add them from the task.`;
  }
  const failed = countOf(rows, 'failed');
  const uncertain = countOf(rows, 'uncertain');
  const sentences = [`${name} was created.`];
  if (failed) {
    const which = plural(failed, "subtask wasn't", "subtasks weren't");
    sentences.push(`${failed} ${which}: retry, or remove ${plural(failed, 'it', 'them')}.`);
  }
  if (uncertain) {
    const which = plural(uncertain, 'it', 'them');
    sentences.push(
      `${uncertain} got no answer and may already exist: check the task before sending ${which} again.`,
    );
  }
  const isSending = countOf(rows, 'pending') + countOf(rows, 'creating') > 0;
  if (!failed && !uncertain && !isSending) sentences.push('Every subtask is done.');
  return sentences.join(' ');
}

/** Asked before the window closes on subtasks that are missing. */
export function missingSubtasksMessage(rows: readonly SubtaskDraft[]): string {
  const created = countOf(rows, 'created');
  const failed = countOf(rows, 'failed');
  const uncertain = countOf(rows, 'uncertain');
  const subtasks = plural(rows.length, 'subtask', 'subtasks');
  return [
    `The task and ${created} of ${rows.length} ${subtasks} were created.`,
    failed && `${failed} ${plural(failed, 'was', 'were')} not.`,
    uncertain && `${uncertain} may or may not have been: check the task.`,
  ]
    .filter(Boolean)
    .join(' ');
}
