import { messageOf } from '@common/errors/message-of';
import { visitsBetween } from '@common/time-assistant/guesses/tab-guess';
import type { GuessMemoryEntry, TabVisit } from '@common/time-assistant/records/guesses';
import type { StoreLog } from '../../raw-events/raw-event-store';

import {
  EMPTY_STATE,
  prune,
  readGuessState,
  withMemory,
  withMovedAccount,
  withoutAccount,
  withoutTime,
  withVisit,
  type GuessState,
  type ShownPage,
} from './guess-state';
import { HeldDocument } from './held-document';

interface ProjectGuessStoreOptions {
  log: StoreLog;
  /** Changes are gathered this long before they are written. */
  writeDelayMs?: number;
}

/**
 * What projects are guessed from: the service's pages that were in front in the app's own tabs, and
 * earlier work that got a project.
 */
export class ProjectGuessStore {
  private readonly file: HeldDocument<GuessState>;
  private writeTimer: NodeJS.Timeout | null = null;
  private isSaved = true;

  constructor(
    path: string,
    private readonly options: ProjectGuessStoreOptions,
  ) {
    this.file = new HeldDocument(path, {
      read: (stored) => prune(readGuessState(stored), Date.now()),
      onUnreadable: (error) => {
        const message = 'Project guess store unreadable; starting empty';
        options.log('WARN', message, { error: messageOf(error) });
      },
    });
  }

  /** The tab in front shows something else. */
  recordVisit({ ts = Date.now(), ...shown }: ShownPage & { ts?: number }): void {
    this.change((state) => withVisit(state, shown, ts));
  }

  /** The visits of a time, with the one that was still open when it began. */
  getVisits(from: number, to: number): TabVisit[] {
    return structuredClone([...visitsBetween(this.state.visits, from, to)]);
  }

  getMemory(accountUuid: string): readonly GuessMemoryEntry[] {
    return this.state.memory.filter((entry) => entry.accountUuid === accountUuid);
  }

  /** Answers how many of the entries were new or had changed. */
  remember(entries: readonly GuessMemoryEntry[]): number {
    let changed = 0;
    this.change((state) => {
      const remembered = withMemory(state, entries, Date.now());
      changed = remembered.changed;
      return remembered.state;
    });
    return changed;
  }

  /** Whether the account's earlier work was already looked through for what to remember. */
  isBackfilled(accountUuid: string): boolean {
    return this.state.backfilled.includes(accountUuid);
  }

  markBackfilled(accountUuid: string): void {
    this.change((state) => {
      const isMarked = !accountUuid || state.backfilled.includes(accountUuid);
      return isMarked ? state : { ...state, backfilled: [...state.backfilled, accountUuid] };
    });
  }

  moveAccount(from: string, to: string): void {
    this.change((state) => withMovedAccount(state, { from, to }, Date.now()));
  }

  deleteAccount(accountUuid: string): void {
    this.change((state) => withoutAccount(state, accountUuid));
  }

  /**
   * Forgets what an account showed and did from one time up to another and answers the number of
   * visits. Rejects when that may not last: the person counts on it.
   */
  async forgetVisits(
    accountUuid: string,
    from: number,
    to: number,
    suggestionIds: readonly string[] = [],
  ): Promise<number> {
    const time = { accountUuid, from, to, suggestionIds };
    const { state, visits } = withoutTime(this.file.content, time);
    await this.replaceForGood(state);
    return visits;
  }

  async clear(): Promise<void> {
    await this.replaceForGood(EMPTY_STATE);
  }

  /** Answers once everything known now has been written, or could not be. */
  async flush(): Promise<void> {
    if (!this.isSaved) await this.write().catch(() => undefined);
    await this.file.idle();
  }

  /** What can't be read counts as nothing, but isn't replaced by nothing. */
  private get state(): GuessState {
    try {
      return this.file.content;
    } catch {
      return EMPTY_STATE;
    }
  }

  private change(make: (state: GuessState) => GuessState): void {
    let former: GuessState;
    try {
      former = this.file.content;
    } catch {
      return;
    }
    const state = make(former);
    if (state === former) return;
    this.file.content = state;
    this.isSaved = false;
    this.writeTimer ??= setTimeout(
      () => void this.write().catch(() => undefined),
      this.options.writeDelayMs ?? 10_000,
    ).unref();
  }

  /** Damaged files that were kept aside hold the same. */
  private async replaceForGood(state: GuessState): Promise<void> {
    this.file.content = state;
    await this.write();
    await this.file.removeCopies();
  }

  private async write(): Promise<void> {
    if (this.writeTimer) clearTimeout(this.writeTimer);
    this.writeTimer = null;
    this.isSaved = true;
    try {
      await this.file.write();
    } catch (error) {
      this.isSaved = false;
      const message = 'Could not save the project guess store';
      this.options.log('WARN', message, { error: messageOf(error) });
      throw error;
    }
  }
}
