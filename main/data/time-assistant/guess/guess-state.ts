import { isDeepStrictEqual } from 'node:util';

import { LIMITS } from '@common/time-assistant/guesses/limits';
import type {
  GuessMemoryEntry,
  TabVisit,
  WorkFeature,
} from '@common/time-assistant/records/guesses';
import { parseLumivanePageUrl } from '@common/timers/timer-target';
import { getMidnightTs } from '@common/time/local-day';
import { isRecord } from '@common/values/is-record';

/** What the guesses are made from, as it lies in the file. Every change makes a new state. */
export interface GuessState {
  /** In the order of their times. */
  visits: readonly TabVisit[];
  memory: readonly GuessMemoryEntry[];
  /** Accounts whose earlier work was looked through. */
  backfilled: readonly string[];
}

export const EMPTY_STATE: GuessState = { visits: [], memory: [], backfilled: [] };

/** Only this app writes the file, so the records in its lists are its own, unless something broke them. */
export function readGuessState(stored: Record<string, unknown>): GuessState {
  const records = (value: unknown): unknown[] =>
    Array.isArray(value) ? value.filter(isRecord) : [];
  return {
    visits: records(stored.visits) as TabVisit[],
    memory: (records(stored.memory) as GuessMemoryEntry[]).map((entry) => ({
      ...entry,
      keys: records(entry.keys) as WorkFeature[],
    })),
    backfilled: Array.isArray(stored.backfilled) ? (stored.backfilled as string[]) : [],
  };
}

/** Drops what is old, broken or too much. */
export function prune(state: GuessState, now: number): GuessState {
  const oldest = now - LIMITS.visitMaxAgeMs;
  const kept = new Map<string, number>();
  return {
    ...state,
    visits: state.visits
      .filter(({ ts }) => typeof ts === 'number' && ts >= oldest)
      .slice(-LIMITS.visitMaxCount),
    memory: state.memory
      .filter(({ accountUuid, projectId }) => accountUuid && projectId)
      .toSorted((one, other) => (other.at || 0) - (one.at || 0))
      .filter(({ accountUuid }) => {
        const count = (kept.get(accountUuid) ?? 0) + 1;
        kept.set(accountUuid, count);
        return count <= LIMITS.memoryPerAccount;
      })
      .slice(0, LIMITS.memoryTotal),
  };
}

/** What the tab in front shows; a tab of the app's own kind has no account and address. */
export interface ShownPage {
  accountUuid: string | null;
  url: string | null;
  title: string | null;
}

const LONGEST_TITLE = 200;

export function withVisit(state: GuessState, shown: ShownPage, ts: number): GuessState {
  const visit = visitOf(shown, ts);
  const last = state.visits.at(-1);
  if (!last || !isSamePage(last, visit)) {
    // A clock that was set back must not bring the visits out of order.
    const visits = [...state.visits, { ...visit, ts: Math.max(ts, last?.ts ?? ts) }];
    const isOverfull = visits.length > 1.1 * LIMITS.visitMaxCount;
    return isOverfull ? prune({ ...state, visits }, ts) : { ...state, visits };
  }
  if (!visit.title || visit.title === last.title) return state;
  return { ...state, visits: state.visits.with(-1, { ...last, title: visit.title }) };
}

/** Other pages leave only the time at which the one before them went. */
function visitOf({ accountUuid, url, title }: ShownPage, ts: number): TabVisit {
  const page = accountUuid ? parseLumivanePageUrl(url) : null;
  if (!accountUuid || !page) return { ts };
  return { ts, accountUuid, ...page, title: title?.slice(0, LONGEST_TITLE) || null };
}

function isSamePage(one: TabVisit, other: TabVisit): boolean {
  const pageOf = ({ accountUuid, host, taskId, projectId }: TabVisit): unknown[] => [
    accountUuid,
    host,
    taskId,
    projectId,
  ];
  return isDeepStrictEqual(pageOf(one), pageOf(other));
}

const entryKey = ({ accountUuid, suggestionId }: GuessMemoryEntry): string =>
  `${accountUuid}\n${suggestionId}`;

/** Takes up what is new or has changed, and tells how many that were. */
export function withMemory(
  state: GuessState,
  entries: readonly GuessMemoryEntry[],
  now: number,
): { state: GuessState; changed: number } {
  const memory = new Map(state.memory.map((entry) => [entryKey(entry), entry]));
  let changed = 0;
  for (const entry of entries) {
    if (!entry.accountUuid || !entry.suggestionId || !entry.projectId) continue;
    const former = memory.get(entryKey(entry));
    const isSameProject = former?.projectId === entry.projectId;
    const at = isSameProject ? former.at : entry.at;
    const isKnown =
      isSameProject && former.taskId === entry.taskId && isDeepStrictEqual(former.keys, entry.keys);
    if (isKnown) continue;
    memory.set(entryKey(entry), { ...entry, at });
    changed += 1;
  }
  if (changed === 0) return { state, changed };
  return { state: prune({ ...state, memory: [...memory.values()] }, now), changed };
}

export function withMovedAccount(
  state: GuessState,
  { from, to }: { from: string; to: string },
  now: number,
): GuessState {
  if (!from || !to || from === to) return state;
  const moved = <Entry extends { accountUuid?: string }>(entry: Entry): Entry =>
    entry.accountUuid === from ? { ...entry, accountUuid: to } : entry;
  return prune(
    {
      visits: state.visits.map(moved),
      memory: state.memory.map(moved),
      backfilled: state.backfilled.filter((accountUuid) => accountUuid !== from),
    },
    now,
  );
}

/** Its visits stay as times, because they end the ones before them. */
export function withoutAccount(state: GuessState, accountUuid: string): GuessState {
  const isOthers = (entry: { accountUuid?: string }): boolean => entry.accountUuid !== accountUuid;
  return {
    visits: state.visits.map((visit) => (isOthers(visit) ? visit : { ts: visit.ts })),
    memory: state.memory.filter(isOthers),
    backfilled: state.backfilled.filter((backfilled) => backfilled !== accountUuid),
  };
}

interface AccountTime {
  accountUuid: string;
  from: number;
  /** Not part of the time. */
  to: number;
  /** Suggestions of the time whose ids don't tell their day. */
  suggestionIds: readonly string[];
}

/**
 * Forgets what an account showed and did in a time, with the window titles that are remembered of
 * work on its days, and tells how many visits that were.
 */
export function withoutTime(
  state: GuessState,
  { accountUuid, from, to, suggestionIds }: AccountTime,
): { state: GuessState; visits: number } {
  const isWithin = (time: number): boolean => time >= from && time < to;
  const isForgotten = (visit: TabVisit): boolean =>
    visit.accountUuid === accountUuid && isWithin(visit.ts);
  const isOfTime = (suggestionId: string): boolean =>
    suggestionIds.includes(suggestionId) || isWithin(dayStartOfSuggestion(suggestionId));
  return {
    state: {
      ...state,
      visits: state.visits.map((visit) => (isForgotten(visit) ? { ts: visit.ts } : visit)),
      memory: state.memory.filter(
        (entry) => entry.accountUuid !== accountUuid || !isOfTime(entry.suggestionId),
      ),
    },
    visits: state.visits.filter(isForgotten).length,
  };
}

/** The ids of suggestions carry their day, but for those that were split off others. */
function dayStartOfSuggestion(suggestionId: string): number {
  const [day = ''] = /\d{4}-\d{2}-\d{2}/.exec(suggestionId) ?? [];
  return getMidnightTs(day);
}
