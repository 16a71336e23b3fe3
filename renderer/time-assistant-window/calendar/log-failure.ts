import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { problemFromError } from '@common/time-logging/target-problems';
import { ApiError, maybeSavedMessage } from '@shared/api/api-error';
import { withAdvice } from '@shared/api/refusal-text';
import { isDayApprovedError } from '../shared/event-edits';
import type { CalendarEntry, CalendarLogTarget } from './records';

type Logged = Pick<CalendarEntry, 'isTimeBlock'>;

export const notLoggedText = ({ isTimeBlock }: Logged): string =>
  `Couldn't log ${isTimeBlock ? 'this time block' : 'this event'}.`;

/** Why the time isn't logged, as far as anybody knows. */
export function logFailureText(error: unknown, entry: Logged, target: CalendarLogTarget): string {
  if (!isSurelyUnlogged(error)) return maybeSavedMessage('Your time');
  if (entry.isTimeBlock) {
    if (isDayApprovedError(error)) return 'Cannot log time on an approved day';
    if (error instanceof ApiError && error.status === 403) {
      return "Lumivane didn't allow logging time on this time block. Your plan may not include it, or you can't add time on its project.";
    }
  }
  const problem = problemFromError(error, target);
  if (problem) return problem.message;
  return withAdvice(notLoggedText(entry), error);
}
