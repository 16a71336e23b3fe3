import { tsToLocalDateStr } from '@common/time/local-day';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';

import { Collection } from '../collection';
import type { DayStamps } from '../day-stamps';
import type { DocumentDatabase } from '../documents/document-database';
import type { Query } from '../documents/query';
import { ownerOf } from './owner';

/** The user's decisions about suggested time logs. */
export class Suggestions {
  private readonly documents: Collection<SuggestedLogState>;

  constructor(
    database: DocumentDatabase,
    private readonly stamps: DayStamps,
  ) {
    this.documents = new Collection(database, 'suggestedLogState');
  }

  async find(query?: Query): Promise<SuggestedLogState[]> {
    const states = await this.documents.find(query);
    return states.sort((a, b) => (a.startTime ?? -Infinity) - (b.startTime ?? -Infinity) || 0);
  }

  async upsert(state: SuggestedLogState): Promise<void> {
    if (!state.id || !('accountUuid' in state)) {
      throw new Error('A suggestion state needs an id and an accountUuid');
    }
    const key = { id: state.id, accountUuid: ownerOf(state.accountUuid) };
    const former = await this.documents.find(key);
    await this.documents.upsert(key, { ...state });
    this.stamps.noteChange([state.date, ...former.map(({ date }) => date)]);
  }

  async clear(filter: Query = {}): Promise<number> {
    if ('id' in filter && !('accountUuid' in filter)) {
      throw new Error('Clearing a suggestion state by id needs an accountUuid');
    }
    const former = await this.documents.find(filter);
    try {
      return await this.documents.remove(filter);
    } finally {
      this.stamps.noteChange(former.map(({ date }) => date));
    }
  }

  /** The states of a day. Older ones have no day of their own, only a time. */
  async ofDay(day: string, accountIds: readonly string[]): Promise<SuggestedLogState[]> {
    const states = await this.documents.find({
      accountUuid: { $in: accountIds },
      $or: [{ date: day }, { date: { $exists: false } }],
    });
    return states.filter(
      ({ date, startTime }) =>
        date === day || (typeof startTime === 'number' && tsToLocalDateStr(startTime) === day),
    );
  }

  removeByIds(documentIds: readonly (string | undefined)[]): Promise<number> {
    return this.documents.remove({ _id: { $in: documentIds } });
  }

  /** Gives every state the day of its time and answers how many had another. */
  async repairDays(): Promise<number> {
    let repaired = 0;
    for (const { _id, date, startTime, originalStartTime } of await this.documents.find()) {
      const time = startTime || originalStartTime;
      if (!time || tsToLocalDateStr(time) === date) continue;
      await this.documents.update({ _id }, { $set: { date: tsToLocalDateStr(time) } });
      repaired += 1;
    }
    return repaired;
  }
}
