import { forLatest } from '../../values/for-latest';
import { sessionDuration } from '../recorded-time';
import type { ActivitySession } from '../records/activity';

type WorkWindow = Pick<ActivitySession, 'appName' | 'appId' | 'windowTitle' | 'urlBucket'> & {
  ms: number;
};

/**
 * How long each window was in front, in the order in which they first were. Several guesses ask for
 * the same list.
 */
export const timeByWindow = forLatest(addUp);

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
