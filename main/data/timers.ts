import type { TimerEdit, TimerRecord } from '@common/timers/records';

import { byId, Collection } from './collection';
import type { DocumentFields } from './documents/document';
import type { DocumentDatabase } from './documents/document-database';
import type { Query } from './documents/query';
import type { StoreLog } from './raw-events/raw-event-store';

/** Written at every save: a field that the timer lacks is removed from its document. */
const ALWAYS_SAVED = [
  'name',
  'project',
  'tasklist',
  'task',
  'projectId',
  'tasklistId',
  'taskId',
  'company',
  'time',
  'startedAt',
  'description',
  'estimateMins',
  'taskStatus',
  'uuid',
] as const satisfies readonly (keyof TimerRecord)[];

/** Written only when the timer has them: a page that knows nothing of the sync must not undo it. */
const SAVED_WHEN_PRESENT = {
  isSynced: true,
  lumivaneTimerId: true,
  lastSyncedAt: true,
  syncStatus: true,
  pendingSync: true,
  countedAt: true,
  uncountedThere: true,
  restedAt: true,
  pausedAt: true,
  isCountedThere: true,
  hasOwnTask: true,
} satisfies Record<
  // A log is noted in an edit of its own.
  Exclude<keyof TimerRecord, (typeof ALWAYS_SAVED)[number] | '_id' | 'unconfirmedLog'>,
  true
>;

export type TimerChange = TimerEdit & { $unset?: Record<string, true> };

export class Timers {
  private readonly documents: Collection<TimerRecord>;

  constructor(
    database: DocumentDatabase,
    private readonly log: StoreLog,
  ) {
    this.documents = new Collection(database, 'timer');
  }

  add(timer: Partial<TimerRecord>): Promise<TimerRecord> {
    return this.documents.insert({ ...timer });
  }

  edit({ _id, $unset, ...fields }: TimerChange): Promise<number> {
    return this.documents.update({ _id }, { $set: fields, $unset });
  }

  async load(query?: Query): Promise<TimerRecord[]> {
    return (await this.documents.find(query)).sort(byId);
  }

  /** Saves every timer that it can and rejects with the first error when one could not be saved. */
  async save(timers: readonly TimerEdit[] = []): Promise<void> {
    const saves = await Promise.allSettled(
      timers.map((timer) =>
        this.documents.update({ _id: timer._id }, { $set: savedFields(timer) }),
      ),
    );
    const failures = saves.filter((save) => save.status === 'rejected');
    for (const { reason } of failures) {
      this.log('ERROR', 'Error saving timer', { error: String(reason) });
    }
    if (failures[0]) throw failures[0].reason;
  }

  async moveAccount(from: string, to: string): Promise<void> {
    await this.documents.update({ uuid: from }, { $set: { uuid: to } });
  }
}

function savedFields(timer: TimerEdit): DocumentFields {
  const fields: DocumentFields = {};
  for (const name of ALWAYS_SAVED) fields[name] = timer[name];
  for (const [name, value] of Object.entries(timer)) {
    if (Object.hasOwn(SAVED_WHEN_PRESENT, name)) fields[name] = value;
  }
  return fields;
}
