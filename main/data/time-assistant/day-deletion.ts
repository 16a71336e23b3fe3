import type { AccountRecord } from '@common/accounts/records';
import { isLogged } from '@common/time-assistant/logged';
import type { DayDeletion, DayDeletionPreview } from '@common/time-assistant/records/day';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';
import { getLocalDayBounds, isLocalDay } from '@common/time/local-day';
import type { ProjectGuessStore } from './guess/project-guess-store';

import type { Accounts } from '../accounts';
import type { DayStamps } from '../day-stamps';
import type { NewRawEvent } from '../raw-events/raw-event';
import type { RecordedActivity } from './recorded-activity';
import type { Suggestions } from './suggestions';

export interface DayDeletionParts {
  accounts: Accounts;
  activity: RecordedActivity;
  suggestions: Suggestions;
  projectGuess: ProjectGuessStore;
  stamps: DayStamps;
}

/** Whose data a deletion reaches: that of the account, under all its ids, and of no other. */
interface Scope {
  ownIds: string[];
  isForeign: (event: NewRawEvent) => boolean;
}

export async function previewDayDeletion(
  { accounts, activity, suggestions }: DayDeletionParts,
  day: string,
  accountUuid: string,
): Promise<DayDeletionPreview> {
  checkDay(day);
  const { ownIds, isForeign } = scopeOf(await accounts.find(), accountUuid);
  const events = await activity.find({ date: day });
  const foreign = events.filter(isForeign).length;
  const states = await suggestions.ofDay(day, ownIds);
  const logged = states.filter(isLogged).length;
  return {
    date: day,
    events: events.length - foreign,
    otherAccountEvents: foreign,
    suggestions: states.length - logged,
    loggedKept: logged,
  };
}

export async function deleteDay(
  { accounts, activity, suggestions, projectGuess, stamps }: DayDeletionParts,
  day: string,
  accountUuid: string,
): Promise<DayDeletion> {
  checkDay(day);
  const { ownIds, isForeign } = scopeOf(await accounts.find(), accountUuid);
  await activity.ensureMoved();
  try {
    const { removed, kept } = await activity.removeFromDay(day, (event) => !isForeign(event));
    const states = await suggestions.ofDay(day, ownIds);
    const open = states.filter((state) => !isLogged(state));
    const removedStates = await suggestions.removeByIds(open.map(idOf));
    const { dayStartTs, dayEndTs } = getLocalDayBounds(day);
    const suggestionIds = states.map(({ id }) => id);
    let visits = 0;
    for (const id of ownIds) {
      visits += await projectGuess.forgetVisits(id, dayStartTs, dayEndTs, suggestionIds);
    }
    return {
      date: day,
      events: removed,
      otherAccountEvents: kept,
      suggestions: removedStates,
      loggedKept: states.length - open.length,
      visits,
    };
  } finally {
    stamps.noteChange([day]);
  }
}

function checkDay(day: unknown): void {
  if (!isLocalDay(day)) throw new Error(`Not a day: ${String(day)}`);
}

function idOf({ _id }: SuggestedLogState): string | undefined {
  return _id;
}

function scopeOf(accounts: readonly AccountRecord[], accountUuid: string): Scope {
  if (!accountUuid) throw new Error('Deleting a day needs an account');
  const own = accounts.filter(({ uuid }) => uuid === accountUuid);
  if (own.length === 0) throw new Error('Deleting a day needs an account that exists');
  const ownIds = new Set(own.flatMap(idsOf));
  const otherIds = new Set(
    accounts
      .filter(({ uuid }) => uuid !== accountUuid)
      .flatMap(idsOf)
      .filter((id) => !ownIds.has(id)),
  );
  return {
    ownIds: [...ownIds],
    isForeign: (event) => Boolean(event.accountUuid && otherIds.has(event.accountUuid)),
  };
}

/** The ids that an account's data can carry: its own and older ones that are still carried over. */
export function idsOf({ uuid, uuidsToCarryFrom = [] }: AccountRecord): string[] {
  return [uuid, ...uuidsToCarryFrom];
}
