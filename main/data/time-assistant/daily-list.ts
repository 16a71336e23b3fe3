import { Collection } from '../collection';
import type { DayStamps } from '../day-stamps';
import type { DocumentFields } from '../documents/document';
import type { DocumentDatabase } from '../documents/document-database';
import { KeyedQueues } from '@main/shared/queues/keyed-queues';
import { ownerOf } from './owner';

interface DailyDocument extends DocumentFields {
  date: string;
  accountUuid: string | null;
}

/**
 * A list that an account has for each day, one document a day. Changes of one day's list run one
 * after another, because each is made from the list before it.
 */
export class DailyList<Entry> {
  private readonly documents: Collection<DailyDocument>;
  private readonly queues = new KeyedQueues();

  constructor(
    database: DocumentDatabase,
    private readonly stamps: DayStamps,
    private readonly options: {
      type: string;
      field: string;
      isEntry: (value: unknown) => value is Entry;
      /** Entries with the same text are the same entry. */
      identity: (entry: Entry) => string;
    },
  ) {
    this.documents = new Collection(database, options.type);
  }

  async read(date: string, accountUuid: string | null): Promise<Entry[]> {
    return this.entriesOf(
      await this.documents.findFirst({ date, accountUuid: ownerOf(accountUuid) }),
    );
  }

  /** Stores what `change` makes of the list and answers it; null from `change` leaves it as it is. */
  change(
    date: string,
    accountUuid: string | null,
    change: (entries: Entry[]) => Entry[] | null,
  ): Promise<Entry[]> {
    const key = { date, accountUuid: ownerOf(accountUuid) };
    return this.queues.run(JSON.stringify([date, key.accountUuid]), async () => {
      const entries = await this.read(date, accountUuid);
      const next = change(entries);
      if (!next) return entries;
      try {
        await this.documents.upsert(key, { [this.options.field]: next });
      } finally {
        this.stamps.noteChange([date]);
      }
      return next;
    });
  }

  /** Joins the lists of days that both accounts have; the others change hands with the rest. */
  async mergeAccount(from: string, to: string): Promise<void> {
    for (const old of await this.documents.find({ accountUuid: from })) {
      if (!(await this.documents.findFirst({ date: old.date, accountUuid: to }))) continue;
      await this.change(old.date, to, (entries) => this.merged(entries, this.entriesOf(old)));
      await this.documents.remove({ _id: old._id });
    }
  }

  private merged(entries: Entry[], added: Entry[]): Entry[] {
    const byIdentity = new Map<string, Entry>();
    for (const entry of [...entries, ...added]) {
      byIdentity.set(this.options.identity(entry), entry);
    }
    return [...byIdentity.values()];
  }

  private entriesOf(document: DailyDocument | null): Entry[] {
    const entries = document?.[this.options.field];
    // A broken one would keep the whole day away.
    return Array.isArray(entries) ? entries.filter(this.options.isEntry) : [];
  }
}
