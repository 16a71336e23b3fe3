import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';

import { isLocalDay, tsToLocalDateStr } from '@common/time/local-day';

import { DamagedFileError, DocumentDatabase } from '../documents/document-database';
import type { Query } from '../documents/query';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { BlankMark } from './blank-mark';
import { DayFolder } from './day-folder';
import {
  isBlankBefore,
  shardKeyFor,
  SupersededError,
  type NewRawEvent,
  type StoredRawEvent,
} from './raw-event';

/** Days kept in memory, today among them. */
const MOST_OPEN_DAYS = 4;

export type StoreLog = (level: 'INFO' | 'WARN' | 'ERROR', message: string, data?: unknown) => void;

interface RawEventStoreOptions {
  log?: StoreLog;
  /** Hears the days that changed, or null for all. */
  onChange?: (days: string[] | null) => void;
  todayKey?: () => string;
}

/**
 * Recorded activity, in one database file a local day. Everything runs one after another; work on
 * several days lets other work in between them.
 */
export class RawEventStore {
  private readonly queue = new SerialQueue();
  private readonly folder: DayFolder;
  private readonly blankMark: BlankMark;
  /** Least recently used first. */
  private readonly openDays = new Map<string, DocumentDatabase>();

  constructor(
    readonly dir: string,
    private readonly options: RawEventStoreOptions = {},
  ) {
    this.folder = new DayFolder(dir);
    this.blankMark = new BlankMark(join(dir, 'state.json'));
  }

  /**
   * Stores the events that aren't there yet and answers them. Rejects with a `SupersededError` when
   * `isCurrent` says no.
   */
  insert(
    events: readonly NewRawEvent[],
    { isCurrent = () => true }: { isCurrent?: () => boolean } = {},
  ): Promise<StoredRawEvent[]> {
    return this.queue.run(async () => {
      if (!isCurrent()) throw new SupersededError('this write');
      const stored: StoredRawEvent[][] = [];
      const changedDays: string[] = [];
      try {
        for (const [key, ofDay] of byDay(events)) {
          const added = await insertNew(await this.open(key), ofDay);
          if (added.length > 0) changedDays.push(key);
          stored.push(added);
        }
      } finally {
        this.announce(changedDays);
      }
      return stored.flat();
    });
  }

  /** Unsorted. With `transient` a day that isn't open is read without staying so. */
  async find(
    query: Query,
    { transient = false }: { transient?: boolean } = {},
  ): Promise<StoredRawEvent[]> {
    const keys = typeof query['date'] === 'string' ? [shardKeyFor(query)] : await this.keys();
    const found: StoredRawEvent[][] = [];
    for (const key of keys) {
      const ofDay = await this.queue.run(async () => {
        const day = await this.openExisting(key, { transient });
        return day ? day.find(query) : [];
      });
      found.push(ofDay);
    }
    return found.flat();
  }

  countIds(key: string, ids: readonly string[]): Promise<number> {
    return this.queue.run(async () => {
      const day = await this.openExisting(key);
      return day ? day.count({ _id: { $in: ids } }) : 0;
    });
  }

  /** Up to this time events without an app name are removed; null when there is none. */
  blankCleanBefore(): Promise<number | null> {
    return this.queue.run(() => this.blankMark.read());
  }

  /** Makes the days last through a power cut. */
  flush(keys: readonly string[]): Promise<void> {
    return this.queue.run(() => this.folder.flush(keys));
  }

  /** Deletes the files of the days before this one and answers how many events they held. */
  async removeBefore(day: string): Promise<number> {
    if (!isLocalDay(day)) return 0;
    let removed = 0;
    for (const key of await this.keys()) {
      if (!isLocalDay(key) || key >= day) continue;
      removed += await this.queue.run(async () => {
        const ids = await this.deleteDay(key);
        this.announce([key]);
        return ids.size;
      });
    }
    return removed;
  }

  async removeFromDay(
    day: string,
    isUnwanted: (event: StoredRawEvent) => boolean,
  ): Promise<{ removed: number; kept: number }> {
    if (!isLocalDay(day)) return { removed: 0, kept: 0 };
    return this.queue.run(async () => {
      const database = await this.openExisting(day);
      if (!database) return { removed: 0, kept: 0 };
      try {
        const events: StoredRawEvent[] = await database.find({});
        const removed = events.filter(isUnwanted).length;
        const kept = events.length - removed;
        if (kept === 0) await this.deleteDay(day);
        else await database.drop(isUnwanted);
        // What was removed must not survive in them.
        await this.folder.deleteDamagedCopies(day);
        return { removed, kept };
      } finally {
        this.announce([day]);
      }
    });
  }

  /** Removes events without an app name up to now and for good; answers those of the open days. */
  cleanBlank(before: number): Promise<number> {
    return this.queue.run(async () => {
      const hasMoved = await this.blankMark.raise(before);
      let removed = 0;
      for (const day of this.openDays.values()) removed += await dropBlank(day, before);
      if (hasMoved || removed > 0) this.announce(null);
      return removed;
    });
  }

  /** Removes what `cleanBlank` left in these days. */
  async cleanBlankIn(keys: readonly string[]): Promise<number> {
    let removed = 0;
    for (const key of keys) {
      removed += await this.queue.run(async () => {
        const before = await this.blankMark.read();
        const day = before === null ? null : await this.openExisting(key);
        const ofDay = day && before !== null ? await dropBlank(day, before) : 0;
        if (ofDay > 0) this.announce([key]);
        return ofDay;
      });
    }
    return removed;
  }

  /** Deletes everything and answers the ids it held. */
  clear(): Promise<Set<string>> {
    return this.queue.run(async () => {
      const ids = new Set<string>();
      try {
        for (const key of await this.folder.keys()) {
          for (const id of await this.deleteDay(key)) ids.add(id);
        }
      } finally {
        this.openDays.clear();
        this.announce(null);
      }
      await this.folder.deleteDamagedCopies();
      return ids;
    });
  }

  idle(): Promise<void> {
    return this.queue.idle();
  }

  private keys(): Promise<string[]> {
    return this.queue.run(() => this.folder.keys());
  }

  /** The day's database, unless nothing was ever stored for the day. */
  private async openExisting(
    key: string,
    { transient = false } = {},
  ): Promise<DocumentDatabase | null> {
    const isThere = this.openDays.has(key) || (await this.folder.keys()).includes(key);
    if (!isThere) return null;
    return transient ? (this.openDays.get(key) ?? this.load(key)) : this.open(key);
  }

  private async open(key: string): Promise<DocumentDatabase> {
    const day = this.openDays.get(key) ?? (await this.load(key));
    this.openDays.delete(key);
    this.openDays.set(key, day);
    const today = this.options.todayKey?.() ?? tsToLocalDateStr(Date.now());
    for (const other of [...this.openDays.keys()]) {
      if (this.openDays.size <= MOST_OPEN_DAYS) break;
      if (other !== today) this.openDays.delete(other);
    }
    return day;
  }

  private async load(key: string): Promise<DocumentDatabase> {
    await mkdir(this.dir, { recursive: true, mode: 0o700 });
    const day = await this.loadReadable(key);
    const blankBefore = await this.blankMark.read();
    if (blankBefore !== null) await dropBlank(day, blankBefore);
    return day;
  }

  private async loadReadable(key: string): Promise<DocumentDatabase> {
    const path = this.folder.fileOf(key);
    const day = new DocumentDatabase(path, { countsZeros: true });
    try {
      await day.open();
      return day;
    } catch (error) {
      if (!(error instanceof DamagedFileError)) throw error;
      const { copy, isNew } = await this.folder.keepDamaged(key);
      if (isNew) {
        const message = 'A raw-events day had unreadable lines; kept a copy and loaded the rest';
        this.options.log?.('WARN', message, { key, copy, rate: error.share });
      }
    }
    const rest = new DocumentDatabase(path, { unreadableShare: 1 });
    await rest.open();
    return rest;
  }

  private async deleteDay(key: string): Promise<Set<string>> {
    const ids = await this.folder.idsOf(key);
    await this.folder.delete(key);
    this.openDays.delete(key);
    return ids;
  }

  private announce(days: string[] | null): void {
    if (days?.length === 0) return;
    try {
      this.options.onChange?.(days);
    } catch (error) {
      const data = { error: String(error) };
      this.options.log?.('WARN', 'A raw-events change listener failed', data);
    }
  }
}

/** Days in the order of their first event. */
function byDay(events: readonly NewRawEvent[]): Map<string, NewRawEvent[]> {
  const days = new Map<string, NewRawEvent[]>();
  for (const event of events) {
    const key = shardKeyFor(event);
    const ofDay = days.get(key);
    if (ofDay) ofDay.push(event);
    else days.set(key, [event]);
  }
  return days;
}

/** Leaves out what the day holds already; of the same id in one batch the first event counts. */
async function insertNew(
  day: DocumentDatabase,
  events: readonly NewRawEvent[],
): Promise<StoredRawEvent[]> {
  const ids = events.flatMap(({ _id }) => _id ?? []);
  const taken = new Set((await day.find({ _id: { $in: ids } })).map(({ _id }) => _id));
  const fresh = events.filter(({ _id }) => {
    if (_id === undefined) return true;
    const isNew = !taken.has(_id);
    taken.add(_id);
    return isNew;
  });
  return fresh.length > 0 ? day.insert(fresh) : [];
}

async function dropBlank(day: DocumentDatabase, before: number): Promise<number> {
  const dropped = await day.drop((event) => isBlankBefore(event, before));
  return dropped.length;
}
