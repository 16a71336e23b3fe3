import { isRecord } from '../values/is-record';

/**
 * Whether a failed log left nothing on the service: it was refused or never left. After anything else,
 * an answer that confirms nothing included, the time may have been saved.
 */
export function isSurelyUnlogged(error: unknown): boolean {
  if (!isRecord(error)) return false;
  return error.notSent === true || (Number.isInteger(error.status) && Number(error.status) >= 400);
}
