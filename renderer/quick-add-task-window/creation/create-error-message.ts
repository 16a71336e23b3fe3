import { NO_CONNECTION } from '@common/projects/load-error';
import { maybeSavedMessage } from '@shared/api/api-error';
import { serviceErrorText } from '@shared/api/service-error-text';
import { createOutcome, failureOf } from './create-outcome';

interface CreateErrorMessage {
  title: string;
  message: string;
  /** The service's own words; empty without any. */
  reason: string;
}

interface Circumstances {
  isProjectTask: boolean;
  online: boolean;
}

/** Tells the person why the task wasn't created, or that it may have been. */
export function taskCreateErrorMessage(
  error: unknown,
  circumstances: Circumstances,
): CreateErrorMessage {
  const { status, body } = failureOf(error);
  const sentence =
    status === null
      ? unansweredSentence(error, circumstances.online)
      : createOutcome(error) === 'uncertain'
        ? maybeSavedMessage('The task')
        : refusedSentence(status, circumstances.isProjectTask);
  const reason = status === null ? '' : serviceErrorText(body);
  return {
    title: "Couldn't create the task",
    message: reason ? `${sentence}\n\nLumivane said: ${reason}` : sentence,
    reason,
  };
}

/** One line for a subtask's row. */
export function subtaskErrorText(error: unknown): string {
  const circumstances = { isProjectTask: true, online: true };
  const { reason, message } = taskCreateErrorMessage(error, circumstances);
  return reason || (message.split('\n')[0] ?? '');
}

function unansweredSentence(error: unknown, online: boolean): string {
  const { maybeSaved, message } = failureOf(error);
  if (maybeSaved) return maybeSavedMessage('The task');
  if (!online || NO_CONNECTION.test(message)) {
    return "You're offline, so the task wasn't created. Check your connection and try again.";
  }
  if (/timed out/i.test(message)) return maybeSavedMessage('The task');
  return "Lumivane couldn't be reached, so the task wasn't created. Try again in a moment.";
}

function refusedSentence(status: number, isProjectTask: boolean): string {
  switch (status) {
    case 401:
      return "Lumivane didn't accept your sign-in. You may need to sign in to this account again.";
    case 403: {
      const scope = isProjectTask ? 'this project' : 'your personal tasks';
      return `You don't have permission to add tasks to ${scope}.`;
    }
    case 404:
      return isProjectTask
        ? "The project or task list wasn't found. It may have been deleted, archived or moved."
        : "Lumivane couldn't find where to add the task.";
    case 400:
    case 409:
    case 422:
      return "Lumivane didn't accept the task. Check the details and try again.";
    case 429:
      return 'Lumivane is receiving too many requests right now. Wait a moment and try again.';
    default:
      return status >= 500
        ? 'Lumivane had a problem creating the task. Try again in a moment.'
        : "Lumivane didn't create the task.";
  }
}
