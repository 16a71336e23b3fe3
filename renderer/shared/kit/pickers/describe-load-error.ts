import { loadErrorOf, type LoadError } from '@common/projects/load-error';

/** Words a failed load for `LoadErrorNotice`. `subject` is in the plural: "task lists". */
export function describeLoadError(error: unknown, subject = 'this list'): LoadError {
  return loadErrorOf(error, subject, navigator.onLine);
}
