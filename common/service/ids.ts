/** An id as the service gives it: a number in most answers, text in some. 0, "0" and "" mean none. */
export type ServiceId = number | string;

export function isIdSet(id: unknown): id is ServiceId {
  return (typeof id === 'number' || typeof id === 'string') && id !== 0 && id !== '0' && id !== '';
}

export function isSameId(a: unknown, b: unknown): boolean {
  return isIdSet(a) && isIdSet(b) && String(a) === String(b);
}

/** One key for what time is logged on: the task when there is one, else the project. */
export function targetKey(target: { taskId?: unknown; projectId?: unknown }): string {
  if (isIdSet(target.taskId)) return `task:${target.taskId}`;
  if (isIdSet(target.projectId)) return `project:${target.projectId}`;
  return '';
}

const readableInPath = /%(?:40|3A|24|26|2B|2C|3B|3D)/g;

/**
 * An id as one segment of a path. Ordinary ids stay byte for byte the same; "." and ".." would
 * climb out of their place and are refused.
 */
export function pathSegment(id: ServiceId): string {
  const text = String(id);
  if (text === '.' || text === '..') throw new RangeError(`"${text}" cannot be an id in a path`);
  return encodeURIComponent(text).replace(readableInPath, decodeURIComponent);
}
