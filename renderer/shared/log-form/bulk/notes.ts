import type { ExistingTimelog, TargetProblem } from '@common/time-logging/records';
import { describeExistingTimelog } from '@common/time-logging/describe-existing-timelog';
import { isBlocking } from '@common/time-logging/target-problems';

/** What somebody should know of one of the logs. */
export interface BulkLogNote {
  text: string;
  tone: 'danger' | 'warning' | 'quiet';
}

export const problemNote = (problem: TargetProblem): BulkLogNote => ({
  text: `${problem.title}: ${problem.message}`,
  tone: isBlocking(problem) ? 'danger' : 'warning',
});

/** The same time was logged before, or may have been. */
export const repeatNote = (earlier: ExistingTimelog | string, isTicked: boolean): BulkLogNote => {
  const fact =
    typeof earlier === 'string' ? earlier : `Already logged: ${describeExistingTimelog(earlier)}.`;
  const consequence = isTicked ? 'It will be logged again.' : 'Tick it to log it anyway.';
  return { text: `${fact} ${consequence}`, tone: 'warning' };
};
