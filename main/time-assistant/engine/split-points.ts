import type { ActivitySession } from '@common/time-assistant/records/activity';

import { endOf, isRun, startOf, type SessionRun } from './work-block';

/** Cuts runs, and the sessions that are under way, at the given times. */
export function splitAtTimes(runs: readonly SessionRun[], times: readonly number[]): SessionRun[] {
  return runs.flatMap((run) => {
    const inside = times.filter((time) => startOf(run) < time && time < endOf(run));
    const edges = [startOf(run), ...new Set(inside), Infinity];
    if (edges.length === 2) return [run];
    const pieces = edges.slice(1).map((end, index) => piecesWithin(run, edges[index] ?? 0, end));
    return pieces.filter(isRun);
  });
}

function piecesWithin(run: SessionRun, start: number, end: number): ActivitySession[] {
  return run
    .filter((session) => session.endTime > start && session.startTime < end)
    .map((session) => {
      if (session.startTime >= start && session.endTime <= end) return session;
      const startTime = Math.max(session.startTime, start);
      const endTime = Math.min(session.endTime, end);
      const piece = { ...session, startTime, endTime, duration: endTime - startTime };
      if (session.startTime >= start) return piece;
      // The events stay with the part before the cut, so that they count once.
      return {
        ...piece,
        id: `${session.id}-after-${start}`,
        rawEventIds: [],
        splitFromId: session.id,
      };
    });
}
