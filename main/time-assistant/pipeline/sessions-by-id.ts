import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

export type SessionsOf = (named: Pick<SuggestedLog, 'sessionIds'>) => ActivitySession[];

/** Thousands of sessions take a while to sort in, and several steps of a build ask for them. */
const known = new WeakMap<readonly ActivitySession[], SessionsOf>();

/** Finds the sessions of blocks and suggestions among those of their day. */
export function sessionsByIds(sessions: readonly ActivitySession[]): SessionsOf {
  const sorted = known.get(sessions);
  if (sorted) return sorted;
  const byId = new Map(sessions.map((session) => [session.id, session]));
  const sessionsOf: SessionsOf = ({ sessionIds }) => sessionIds.flatMap((id) => byId.get(id) ?? []);
  known.set(sessions, sessionsOf);
  return sessionsOf;
}
