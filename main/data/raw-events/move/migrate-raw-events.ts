import { createHash } from 'node:crypto';
import { dirname, join } from 'node:path';
import { setImmediate as otherWork } from 'node:timers/promises';

import { messageOf } from '@common/errors/message-of';
import { errorCode, retryWhileBusy } from '@main/shared/files/busy-files';

import type { DocumentDatabase } from '../../documents/document-database';
import { inSteps } from '../../documents/in-steps';
import { isBlankBefore, shardKeyFor, SupersededError, type StoredRawEvent } from '../raw-event';
import type { RawEventStore, StoreLog } from '../raw-event-store';
import { backUpDatabase, isUsableBackup, removeOlderBackups } from './database-backup';
import { MoveStateFile, nextAttemptAt, type MoveState } from './move-state';

/** The document that records the finished move. */
const META_KEY = 'rawEventsStore:v1';

const COPY_BATCH = 500;
const COUNT_BATCH = 1000;

type Step = 'start' | 'backup' | 'copy' | 'verify' | 'flush' | 'drop' | 'record';

export interface RawEventMove {
  timerDb: DocumentDatabase;
  rawStore: RawEventStore;
  /** False once the events were changed wholesale underneath the move. */
  isCurrent: () => boolean;
  log: StoreLog;
  /** Hears of each step that is done; several times of "copy". */
  afterStep?: (step: Step, details: object) => void;
  now?: () => number;
  /** Waits in milliseconds before each further try of a file that is busy. */
  lockRetryDelays?: readonly number[];
}

export interface RawEventMoveResult {
  moved: number;
  /** Path of the backup of the database; null when none was needed. */
  backup: string | null;
  days: number;
  ms: number;
  backupReused?: boolean;
  deferred?: boolean;
  failures?: number;
  retryAt?: string;
  lastError?: string | null;
}

export class RawEventMoveError extends Error {
  readonly code: string | null;

  constructor(
    cause: unknown,
    readonly details: { step: string; failures: number; retryAt: string; repeated: boolean },
  ) {
    super(messageOf(cause), { cause });
    this.code = errorCode(cause);
  }
}

/**
 * Moves the recorded events that older versions kept in the database into the store. They stay
 * readable in the database until their copies are verified and on the disk. A move that was cut off
 * or failed is taken up again at a later start. Rejects with a `RawEventMoveError`, or with a
 * `SupersededError` when the events changed underneath it.
 */
export async function migrateRawEvents(options: RawEventMove): Promise<RawEventMoveResult> {
  const { timerDb, now = Date.now } = options;
  const startedAt = now();
  const folder = dirname(timerDb.path);
  const stateFile = new MoveStateFile(folder);
  const events: StoredRawEvent[] = await timerDb.find({ type: 'rawEvent' });

  if (events.length === 0) {
    const isRecorded = (await timerDb.count({ type: 'meta', key: META_KEY, done: true })) > 0;
    if (!isRecorded) await recordMove(timerDb, { finishedAt: startedAt, lastMoved: 0 });
    await stateFile.delete();
    return { moved: 0, backup: null, days: 0, ms: now() - startedAt };
  }

  const state = await stateFile.read();
  const retryAt = nextAttemptAt(state);
  // A clock that was set back ends the pause.
  if (startedAt < retryAt && startedAt >= (state.lastFailureAt ?? 0)) {
    return {
      moved: 0,
      backup: null,
      days: 0,
      deferred: true,
      failures: state.failures,
      retryAt: new Date(retryAt).toISOString(),
      lastError: state.lastError ?? null,
      ms: now() - startedAt,
    };
  }

  const move = new Move(options, events, stateFile, state);
  try {
    const { backup, backupReused, days } = await move.run(startedAt);
    const result = {
      moved: events.length,
      backup: join(folder, backup),
      backupReused,
      days,
      ms: now() - startedAt,
    };
    options.log('INFO', 'Moved raw events out of timer.db', result);
    return result;
  } catch (error) {
    if (error instanceof SupersededError) throw error;
    throw await move.noteFailure(error, now());
  }
}

/** One attempt, which remembers its step for the case that it fails. */
class Move {
  private step: Step = 'start';

  constructor(
    private readonly options: RawEventMove,
    private readonly events: readonly StoredRawEvent[],
    private readonly stateFile: MoveStateFile,
    private state: MoveState,
  ) {}

  async run(startedAt: number): Promise<{ backup: string; backupReused: boolean; days: number }> {
    const { timerDb, rawStore, log } = this.options;
    log('INFO', 'Moving raw events out of timer.db', { count: this.events.length });

    this.step = 'backup';
    const { backup, backupReused } = await this.backUp(startedAt);
    this.checkCurrent();
    this.report({ backup });

    this.step = 'copy';
    const days = await this.copy();

    this.step = 'verify';
    await this.verify(days);

    this.step = 'flush';
    const keys = [...days.keys()];
    await rawStore.flush(keys);
    this.report({ days: keys });

    this.step = 'drop';
    await this.drop();

    this.step = 'record';
    const lastMoved = this.events.length;
    await recordMove(timerDb, { finishedAt: startedAt, lastMoved, lastBackup: backup });
    this.report({});
    await this.stateFile.delete();
    await rawStore.cleanBlankIn(keys);
    return { backup, backupReused, days: days.size };
  }

  async noteFailure(error: unknown, time: number): Promise<RawEventMoveError> {
    const code = errorCode(error);
    const lastError = messageOf(error);
    const signature = `${this.step}:${code ?? lastError}`;
    const repeated = this.state.signature === signature;
    const failures = (this.state.failures ?? 0) + 1;
    const failure = { failures, lastFailureAt: time, step: this.step, code, lastError, signature };
    this.state = { ...this.state, ...failure };
    await this.stateFile.write(this.state);
    const next = nextAttemptAt(this.state);
    const retryAt = next === 0 ? 'next launch' : new Date(next).toISOString();
    return new RawEventMoveError(error, { step: this.step, failures, retryAt, repeated });
  }

  /** An earlier attempt's backup serves while the database still holds the same events. */
  private async backUp(time: number): Promise<{ backup: string; backupReused: boolean }> {
    const { timerDb, log } = this.options;
    const folder = dirname(timerDb.path);
    const fingerprint = await fingerprintOf(this.events);
    const { backup: earlier } = this.state;
    if (earlier && this.state.fingerprint === fingerprint) {
      if (await isUsableBackup(folder, earlier)) return { backup: earlier, backupReused: true };
    }
    const backup = await backUpDatabase(timerDb, { time, retryDelays: this.retryDelays });
    await removeOlderBackups(folder, log);
    this.state = { ...this.state, backup, fingerprint };
    await this.stateFile.write(this.state);
    return { backup, backupReused: false };
  }

  /** Answers the copied events by day. The store skips what it holds already. */
  private async copy(): Promise<Map<string, StoredRawEvent[]>> {
    const { rawStore, isCurrent } = this.options;
    const blankBefore = await rawStore.blankCleanBefore();
    const days = new Map<string, StoredRawEvent[]>();
    await inSteps(this.events, (event) => {
      if (blankBefore === null || !isBlankBefore(event, blankBefore)) {
        addTo(days, shardKeyFor(event), event);
      }
    });
    let batchIndex = 0;
    for (const [key, events] of days) {
      for (const batch of batches(events, COPY_BATCH)) {
        await rawStore.insert(batch, { isCurrent });
        this.report({ key, batchIndex });
        batchIndex += 1;
        await otherWork();
      }
    }
    return days;
  }

  private async verify(days: ReadonlyMap<string, readonly StoredRawEvent[]>): Promise<void> {
    let verified = 0;
    for (const [key, events] of days) {
      for (const batch of batches(events, COUNT_BATCH)) {
        const ids = batch.map(({ _id }) => _id);
        const found = await this.options.rawStore.countIds(key, ids);
        if (found !== batch.length) {
          throw new Error(
            `Raw events copied to ${key} don't match: ${found} of ${batch.length} found`,
          );
        }
        verified += found;
        await otherWork();
      }
    }
    this.report({ verified });
  }

  /** Those that were left out as blank go as well. */
  private async drop(): Promise<void> {
    const ids = new Set<string>();
    await inSteps(this.events, ({ _id }) => ids.add(_id));
    const dropped = await retryWhileBusy(() => {
      this.checkCurrent();
      return this.options.timerDb.drop(({ type, _id }) => type === 'rawEvent' && ids.has(_id));
    }, this.retryDelays);
    this.report({ dropped: dropped.length });
  }

  private get retryDelays(): readonly number[] {
    return this.options.lockRetryDelays ?? [2000, 10_000];
  }

  private checkCurrent(): void {
    if (!this.options.isCurrent()) throw new SupersededError('the move');
  }

  private report(details: object): void {
    this.options.afterStep?.(this.step, details);
  }
}

function recordMove(
  database: DocumentDatabase,
  record: { finishedAt: number; lastMoved: number; lastBackup?: string },
): Promise<void> {
  return database.upsert({ type: 'meta', key: META_KEY }, { done: true, ...record });
}

/** Of the ids in their order. They are sorted in small groups: all at once would take too long. */
async function fingerprintOf(events: readonly StoredRawEvent[]): Promise<string> {
  const groups = new Map<string, string[]>();
  await inSteps(events, ({ _id }) => addTo(groups, _id.slice(0, 2), _id));
  const hash = createHash('sha1');
  await inSteps(inOrder(groups), (id) => hash.update(`${id}\n`));
  return `${events.length}:${hash.digest('hex')}`;
}

function* inOrder(groups: ReadonlyMap<string, string[]>): Iterable<string> {
  for (const key of [...groups.keys()].sort()) yield* groups.get(key)?.sort() ?? [];
}

function addTo<Item>(groups: Map<string, Item[]>, key: string, item: Item): void {
  const group = groups.get(key);
  if (group) group.push(item);
  else groups.set(key, [item]);
}

function* batches<Item>(items: readonly Item[], size: number): Iterable<readonly Item[]> {
  for (let start = 0; start < items.length; start += size) yield items.slice(start, start + size);
}
