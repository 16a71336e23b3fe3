import { sessionDuration } from '../recorded-time';
import type { ActivitySession } from '../records';

type WorkWindow = Pick<ActivitySession, 'appName' | 'appId' | 'windowTitle' | 'urlBucket'> & {
  ms: number;
};

/** Several guesses ask for the same list. */
const windowsOfLists = new WeakMap<readonly ActivitySession[], readonly WorkWindow[]>();

/** How long each window was in front, in the order in which they first were. */
export function timeByWindow(sessions: readonly ActivitySession[]): readonly WorkWindow[] {
  const windows = windowsOfLists.get(sessions) ?? addUp(sessions);
  windowsOfLists.set(sessions, windows);
  return windows;
}

function addUp(sessions: readonly ActivitySession[]): readonly WorkWindow[] {
  const windows = new Map<string, WorkWindow>();
  for (const session of sessions) {
    const ms = sessionDuration(session);
    if (ms <= 0) continue;
    const { appName, appId, windowTitle, urlBucket } = session;
    const key = `${appId}\n${appName}\n${urlBucket}\n${windowTitle}`;
    const known = windows.get(key);
    if (known) known.ms += ms;
    else windows.set(key, { appName, appId, windowTitle, urlBucket, ms });
  }
  return [...windows.values()];
}
