import { dirname } from 'node:path';

import { messageOf } from '@common/errors/message-of';
import { getMidnightTs, isLocalDay } from '@common/time/local-day';
import { errorCode } from '@main/shared/files/busy-files';
import { SerialQueue } from '@main/shared/queues/serial-queue';

import { byId } from '../collection';
import type { DayStamps } from '../day-stamps';
import { newDocumentId, type DocumentDatabase } from '../documents/document-database';
import type { Query } from '../documents/query';
import { removeLeftoverCopies } from '../raw-events/leftover-copies';
import {
  migrateRawEvents,
  RawEventMoveError,
  type RawEventMove,
  type RawEventMoveResult,
} from '../raw-events/move/migrate-raw-events';
import {
  isBlankBefore,
  SupersededError,
  type NewRawEvent,
  type StoredRawEvent,
} from '../raw-events/raw-event';
import type { RawEventStore, StoreLog } from '../raw-events/raw-event-store';

export type MoveOutcome =
  | ({ status: 'done' | 'deferred' } & RawEventMoveResult)
  | { status: 'superseded'; error: string }
  | {
      status: 'failed';
      error: string;
      code: string | null;
      step: string | null;
      failures: number;
      retryAt: string | null;
      repeated: boolean;
    };

interface RecordedActivityParts {
  database: DocumentDatabase;
  store: RawEventStore;
  stamps: DayStamps;
  log: StoreLog;
}

/**
 * Recorded events: in the day files of the store, and, until they were moved there, those of older
 * versions in the database.
 */
export class RecordedActivity {
  /** Null until it was looked up. Events never come back into the database. */
  private databaseHoldsEvents: boolean | null = null;
  /** Wholesale changes of the events run one after another. */
  private readonly wholesaleChanges = new SerialQueue();
  private generation = 0;
  private currentMove: Promise<MoveOutcome> | null = null;

  constructor(private readonly parts: RecordedActivityParts) {}

  /**
   * Each event gets its id before the first write: a caller that tries a failed batch again then
   * stores nothing twice.
   */
  add(events: readonly NewRawEvent[]): Promise<StoredRawEvent[]> {
    for (const event of events) {
      event.type = 'rawEvent';
      event._id ??= newDocumentId();
    }
    return this.parts.store.insert(events);
  }

  /** Ordered by time, then id. */
  async find(filter: Query = {}, options: { transient?: boolean } = {}): Promise<StoredRawEvent[]> {
    const { store, database } = this.parts;
    const query = { ...filter, type: 'rawEvent' };
    const events = await store.find(query, options);
    if (await this.isInDatabase()) {
      const known = new Set(events.map(({ _id }) => _id));
      const before = await store.blankCleanBefore();
      const older: StoredRawEvent[] = await database.find(query);
      for (const event of older) {
        if (known.has(event._id) || (before !== null && isBlankBefore(event, before))) continue;
        events.push(event);
      }
    }
    return events.sort(byTime);
  }

  cleanBlank(): Promise<number> {
    return this.parts.store.cleanBlank(Date.now());
  }

  /** Removes what is older than the day and answers the number of events. */
  async removeBefore(day: string): Promise<number> {
    // Compared as texts, every date lies before something like "NaN-NaN-NaN".
    if (!isLocalDay(day)) return 0;
    await this.ensureMoved();
    const removed = await this.parts.store.removeBefore(day);
    await this.removeLeftoverCopies({ olderThan: getMidnightTs(day) });
    const dropped = await this.dropFromDatabase(
      ({ date }) => typeof date === 'string' && date < day,
    );
    if (dropped > 0) this.parts.stamps.noteChangeOfAllDays();
    return removed + dropped;
  }

  async removeFromDay(
    day: string,
    isUnwanted: (event: NewRawEvent) => boolean,
  ): Promise<{ removed: number; kept: number }> {
    const { removed, kept } = await this.parts.store.removeFromDay(day, isUnwanted);
    const dropped = await this.dropFromDatabase((event) => event.date === day && isUnwanted(event));
    return { removed: removed + dropped, kept };
  }

  /**
   * Deletes every event, and with them the database's documents of further types. Answers all ids.
   * What else goes with the events is cleared after the store.
   */
  clear(
    typesInDatabase: readonly string[],
    clearOthers: () => Promise<void>,
  ): Promise<Set<string>> {
    return this.changeWholesale(async () => {
      const ids = await this.parts.store.clear();
      await clearOthers();
      const types = new Set<unknown>(['rawEvent', ...typesInDatabase]);
      for (const id of await this.parts.database.drop(({ type }) => types.has(type))) ids.add(id);
      this.databaseHoldsEvents = false;
      await this.removeLeftoverCopies();
      return ids;
    });
  }

  /** Moves the database's events into the store, once a run. */
  ensureMoved(options: Partial<RawEventMove> = {}): Promise<MoveOutcome> {
    this.currentMove ??= this.move(options);
    return this.currentMove;
  }

  /** Ends the current move and waits until nothing of the events is being written. */
  async quiesce(): Promise<void> {
    const move = this.currentMove;
    this.beginGeneration();
    await move;
    await this.wholesaleChanges.idle();
    await this.parts.database.betweenCommands(() => undefined).catch(() => undefined);
    await this.parts.store.idle();
  }

  private async move(options: Partial<RawEventMove>): Promise<MoveOutcome> {
    const { generation } = this;
    const isCurrent = (): boolean => generation === this.generation;
    await this.wholesaleChanges.idle();
    try {
      const { database, store, log } = this.parts;
      const result = await migrateRawEvents({
        timerDb: database,
        rawStore: store,
        isCurrent,
        log,
        ...options,
      });
      if (result.deferred) return { status: 'deferred', ...result };
      if (isCurrent()) this.databaseHoldsEvents = false;
      return { status: 'done', ...result };
    } catch (error) {
      if (error instanceof SupersededError) {
        if (isCurrent()) this.currentMove = null;
        return { status: 'superseded', error: error.message };
      }
      const details = error instanceof RawEventMoveError ? error.details : UNTOLD;
      const message = messageOf(error);
      return { status: 'failed', error: message, code: errorCode(error), ...details };
    }
  }

  private removeLeftoverCopies(options?: { olderThan: number }): Promise<number> {
    const { database, store } = this.parts;
    const folders = { backupDir: dirname(database.path), corruptDir: store.dir };
    return removeLeftoverCopies(folders, options);
  }

  private changeWholesale<Result>(task: () => Promise<Result>): Promise<Result> {
    this.beginGeneration();
    return this.wholesaleChanges.run(async () => {
      try {
        return await task();
      } finally {
        this.parts.stamps.noteChangeOfAllDays();
      }
    });
  }

  private beginGeneration(): void {
    this.generation += 1;
    this.currentMove = null;
  }

  private async isInDatabase(): Promise<boolean> {
    this.databaseHoldsEvents ??= (await this.parts.database.count({ type: 'rawEvent' })) > 0;
    return this.databaseHoldsEvents;
  }

  private async dropFromDatabase(
    isUnwanted: (event: Readonly<StoredRawEvent>) => boolean,
  ): Promise<number> {
    if (!(await this.isInDatabase())) return 0;
    const dropped = await this.parts.database.drop(
      (document) => document['type'] === 'rawEvent' && isUnwanted(document),
    );
    return dropped.length;
  }
}

/** Of a move that failed before its first step: the database itself isn't there. */
const UNTOLD = { step: null, failures: 1, retryAt: null, repeated: false };

function byTime(a: StoredRawEvent, b: StoredRawEvent): number {
  return (a.ts ?? -Infinity) - (b.ts ?? -Infinity) || byId(a, b);
}
