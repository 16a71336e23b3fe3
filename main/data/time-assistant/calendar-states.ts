import type { CalendarEventState } from '@common/time-assistant/records/edits';

import { Collection } from '../collection';
import type { DocumentDatabase } from '../documents/document-database';
import type { Query } from '../documents/query';
import { ownerOf } from './owner';

/** The user's edits of calendar entries. */
export class CalendarStates {
  private readonly documents: Collection<CalendarEventState>;

  constructor(database: DocumentDatabase) {
    this.documents = new Collection(database, 'calendarEventState');
  }

  find(query?: Query): Promise<CalendarEventState[]> {
    return this.documents.find(query);
  }

  async upsert(state: CalendarEventState): Promise<void> {
    if (!state.id || !('accountUuid' in state)) {
      throw new Error('A calendar event state needs an id and an accountUuid');
    }
    const key = { id: state.id, accountUuid: ownerOf(state.accountUuid) };
    await this.documents.upsert(key, { ...state });
  }
}
