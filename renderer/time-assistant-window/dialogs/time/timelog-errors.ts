import { ApiError, isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { withAdvice } from '@shared/api/refusal-text';

/** What a refused change or deletion of logged time means to the person. */

const statusOf = (error: unknown): number | undefined =>
  error instanceof ApiError ? error.status : undefined;

/** Somebody has deleted it before. */
export const isTimelogGone = (error: unknown): boolean => [404, 410].includes(statusOf(error) ?? 0);

export const unansweredChangeText = maybeSavedMessage('Your change');

export function timelogSaveErrorText(error: unknown): string {
  if (statusOf(error) === 403) {
    return "Lumivane didn't allow this change. You may not have permission to edit this time.";
  }
  return isTimelogGone(error)
    ? 'This time entry is no longer in Lumivane.'
    : withAdvice("Couldn't save this change.", error);
}

export function timelogDeleteErrorText(error: unknown): string {
  if (statusOf(error) === 403) {
    return "Lumivane didn't allow this. You may not have permission to delete this time.";
  }
  return isMaybeSaved(error)
    ? "Lumivane didn't answer, so this time may not have been deleted. Try again."
    : withAdvice("Couldn't delete this time.", error);
}
