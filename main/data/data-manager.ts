import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';

import type { AccountEdit, AccountRecord, NewAccount } from '@common/accounts/records';
import type { SettingsFields, SettingsPatch, SettingsRecord } from '@common/settings/records';
import type { AppInfo, RecentApp } from '@common/time-assistant/records/capture';
import type { DayDeletion, DayDeletionPreview } from '@common/time-assistant/records/day';
import type {
  CalendarEventState,
  ManualMergeRange,
  SuggestedLogState,
} from '@common/time-assistant/records/edits';
import type { TimerEdit, TimerRecord } from '@common/timers/records';
import { GuessRulesStore } from './time-assistant/guess/guess-rules-store';
import { ProjectGuessStore } from './time-assistant/guess/project-guess-store';

import { Accounts } from './accounts';
import { DamagedCopies } from './damaged-copies';
import { RestoreFolders } from './backup/restore-folders';
import { repairSuggestionDates } from './date-repair';
import { DayStamps } from './day-stamps';
import type { StoredDocument } from './documents/document';
import { DocumentDatabase } from './documents/document-database';
import type { Query } from './documents/query';
import type { RawEventMove } from './raw-events/move/migrate-raw-events';
import type { NewRawEvent, StoredRawEvent } from './raw-events/raw-event';
import { RawEventStore, type StoreLog } from './raw-events/raw-event-store';
import { initColumnConfig, Settings, type StoredSettingsPatch } from './settings';
import { deleteAccountData, moveAccountData } from './time-assistant/account-data';
import { AppInfos, type StoredAppInfo } from './time-assistant/app-infos';
import { CalendarStates } from './time-assistant/calendar-states';
import {
  deleteDay,
  previewDayDeletion,
  type DayDeletionParts,
} from './time-assistant/day-deletion';
import { ManualBlocks } from './time-assistant/manual-blocks';
import { ACCOUNT_TYPES } from './time-assistant/owner';
import { RecentApps } from './time-assistant/recent-apps';
import { RecordedActivity, type MoveOutcome } from './time-assistant/recorded-activity';
import { Suggestions } from './time-assistant/suggestions';
import { Timers, type TimerChange } from './timers';

/**
 * The one owner of the local document database "timer.db" and of the stores beside it. Nothing is
 * touched before `open`; operations issued while the database loads wait for it.
 */
export class DataManager {
  readonly db: DocumentDatabase;
  readonly rawEvents: RawEventStore;
  readonly projectGuess: ProjectGuessStore;
  readonly guessRules: GuessRulesStore;

  private readonly damagedCopies: DamagedCopies;
  private readonly stamps = new DayStamps();
  private readonly accounts: Accounts;
  private readonly timers: Timers;
  private readonly settings: Settings;
  private readonly suggestions: Suggestions;
  private readonly calendarStates: CalendarStates;
  private readonly manualBlocks: ManualBlocks;
  private readonly appInfos: AppInfos;
  private readonly activity: RecordedActivity;
  private readonly recentApps: RecentApps;
  private dateRepair = Promise.resolve();

  constructor(
    private readonly folder: string,
    /** Of the app; what has no log works all the same. */
    private readonly log: StoreLog = () => undefined,
    /** Where a restore changes files along with these. */
    private readonly userFolder = folder,
  ) {
    const path = join(folder, 'timer.db');
    this.damagedCopies = new DamagedCopies(path, log);
    this.db = new DocumentDatabase(path, {
      indexes: ['type', 'date'],
      // A day's decisions about suggestions are looked up one by one.
      memoryIndexes: ['id'],
      // The first window waits for these two alone, however many years the file holds.
      firstTypes: ['settings', 'account'],
      compactsLater: true,
      keepDamaged: (damage) => this.damagedCopies.keep(damage),
      onCompactionFailure: (error) => {
        log('ERROR', 'Could not write timer.db anew', { error: String(error) });
      },
    });
    this.rawEvents = new RawEventStore(join(folder, 'raw-events'), {
      log,
      onChange: (days) => {
        if (days) this.stamps.noteChange(days);
        else this.stamps.noteChangeOfAllDays();
      },
    });

    this.projectGuess = new ProjectGuessStore(join(folder, 'project-guess.json'), { log });
    this.guessRules = new GuessRulesStore(join(folder, 'time-assistant-rules.json'), { log });

    this.accounts = new Accounts(this.db);
    this.timers = new Timers(this.db, log);
    this.settings = new Settings(this.db);
    this.suggestions = new Suggestions(this.db, this.stamps);
    this.calendarStates = new CalendarStates(this.db);
    this.manualBlocks = new ManualBlocks(this.db, this.stamps);
    this.appInfos = new AppInfos(this.db);
    this.activity = new RecordedActivity({
      database: this.db,
      store: this.rawEvents,
      stamps: this.stamps,
      log,
    });
    this.recentApps = new RecentApps(this.activity, this.stamps);
  }

  /** Finds the settings and accounts, which the first window waits for. `open` reads the rest. */
  look(): void {
    this.db.look(async () => {
      await mkdir(this.folder, { recursive: true });
      const restore = new RestoreFolders(this.folder, this.userFolder, this.log);
      if (await restore.finishSwap()) {
        this.log('INFO', 'Finished a restore that was cut off');
      }
    });
  }

  /**
   * Loads the database: only the one running instance may do this, since each keeps its own copy.
   * Answers whether the data is there; without it the app runs on, and every operation rejects.
   */
  async open(): Promise<boolean> {
    this.look();
    try {
      await this.db.open();
    } catch (error) {
      this.log('ERROR', 'Database load error', { error: String(error) });
      return false;
    }
    this.dateRepair = this.repairDates();
    return true;
  }

  private async repairDates(): Promise<void> {
    try {
      const count = await repairSuggestionDates(this.db, this.suggestions, this.stamps);
      if (count > 0) this.log('INFO', 'Repaired suggestions with a wrong date', { count });
    } catch (error) {
      this.log('ERROR', 'Could not repair the dates of suggestions', { error: String(error) });
    }
  }

  /** Rejects with the reason when the database can't be loaded. */
  whenLoaded(): Promise<void> {
    return this.db.open();
  }

  /**
   * Whether every account is there that ever was: lines that could not be read may have held others,
   * until somebody has mended them or it is too late. Only then may go what belongs to none.
   */
  async knowsAllAccounts(): Promise<boolean> {
    try {
      await this.db.open();
      return !this.db.holdsDamage && !(await this.damagedCopies.areThere());
    } catch {
      return false;
    }
  }

  getAccounts(query?: Query): Promise<AccountRecord[]> {
    return this.accounts.find(query);
  }

  getAccount(query: Query): Promise<AccountRecord | null> {
    return this.accounts.findFirst(query);
  }

  addAccount(account: NewAccount): Promise<AccountRecord> {
    return this.accounts.add(account);
  }

  /** Sets the given fields and answers the stored account; null when there is none with the id. */
  editAccount(account: AccountEdit): Promise<AccountRecord | null> {
    return this.accounts.edit(account);
  }

  clearAccountIdsToCarry(documentId: string): Promise<void> {
    return this.accounts.clearIdsToCarry(documentId);
  }

  /** Removes a document of any type and answers how many went. */
  async deleteById(documentId: string): Promise<number> {
    if (!documentId) throw new Error('No ID provided');
    const removed = await this.db.remove({ _id: documentId });
    if (removed > 0) this.stamps.noteChangeOfAllDays();
    return removed;
  }

  addTimer(timer: Partial<TimerRecord>): Promise<TimerRecord> {
    return this.timers.add(timer);
  }

  editTimer(timer: TimerChange): Promise<number> {
    return this.timers.edit(timer);
  }

  loadTimers(query?: Query): Promise<TimerRecord[]> {
    return this.timers.load(query);
  }

  saveTimers(timers?: readonly TimerEdit[]): Promise<void> {
    return this.timers.save(timers);
  }

  loadSettings(): Promise<SettingsRecord | null> {
    return this.settings.load();
  }

  createSettings(fields?: Partial<SettingsFields>): Promise<SettingsRecord> {
    return this.settings.create(fields);
  }

  saveSettings(patch: StoredSettingsPatch | null | undefined): Promise<SettingsRecord | null> {
    return this.settings.save(patch);
  }

  /** Saves before the database is loaded, or answers false when that can't be done. */
  saveSettingsAhead(patch: SettingsPatch): Promise<boolean> {
    return this.settings.saveAhead(patch);
  }

  initColumnConfig(): ReturnType<typeof initColumnConfig> {
    return initColumnConfig();
  }

  getSuggestedLogs(query?: Query): Promise<SuggestedLogState[]> {
    return this.suggestions.find(query);
  }

  upsertSuggestedLogState(state: SuggestedLogState): Promise<void> {
    return this.suggestions.upsert(state);
  }

  clearSuggestedLogStates(filter?: Query): Promise<number> {
    return this.suggestions.clear(filter);
  }

  getCalendarEventStates(query?: Query): Promise<CalendarEventState[]> {
    return this.calendarStates.find(query);
  }

  upsertCalendarEventState(state: CalendarEventState): Promise<void> {
    return this.calendarStates.upsert(state);
  }

  getManualBlockBoundaries(day: string, accountUuid: string | null): Promise<number[]> {
    return this.manualBlocks.boundariesOf(day, accountUuid);
  }

  addManualBlockBoundary(
    day: string,
    accountUuid: string | null,
    timestamp: number,
  ): Promise<number[]> {
    return this.manualBlocks.addBoundary(day, accountUuid, timestamp);
  }

  removeManualBlockBoundary(
    day: string,
    accountUuid: string | null,
    timestamp: number,
  ): Promise<number[]> {
    return this.manualBlocks.removeBoundary(day, accountUuid, timestamp);
  }

  getManualBlockMerges(day: string, accountUuid: string | null): Promise<ManualMergeRange[]> {
    return this.manualBlocks.mergesOf(day, accountUuid);
  }

  addManualBlockMerge(
    day: string,
    accountUuid: string | null,
    startTime: number,
    endTime: number,
  ): Promise<ManualMergeRange[]> {
    return this.manualBlocks.addMerge(day, accountUuid, { startTime, endTime });
  }

  replaceManualBlockMergesWithin(
    day: string,
    accountUuid: string | null,
    startTime: number,
    endTime: number,
    ranges: readonly ManualMergeRange[] = [],
  ): Promise<ManualMergeRange[]> {
    const span = { startTime, endTime };
    return this.manualBlocks.replaceMergesWithin(day, accountUuid, span, ranges);
  }

  getAllAppInfo(): Promise<StoredAppInfo[]> {
    return this.appInfos.all();
  }

  upsertAppInfo(appName: string, info: Partial<AppInfo>): Promise<void> {
    return this.appInfos.upsert(appName, info);
  }

  /** Changes whenever the day's Time Assistant data may have; take it before reading the data. */
  timeAssistantDayStamp(day: string): string {
    return this.stamps.stampOf(day);
  }

  addRawEvents(events: readonly NewRawEvent[]): Promise<StoredRawEvent[]> {
    return this.activity.add(events);
  }

  getRawEvents(filter?: Query, options?: { transient?: boolean }): Promise<StoredRawEvent[]> {
    return this.activity.find(filter, options);
  }

  deleteOldRawEvents(before: string): Promise<number> {
    return this.activity.removeBefore(before);
  }

  cleanBlankAppEvents(): Promise<number> {
    return this.activity.cleanBlank();
  }

  previewDayDeletion(day: string, accountUuid: string): Promise<DayDeletionPreview> {
    return previewDayDeletion(this.dayDeletionParts(), day, accountUuid);
  }

  deleteTimeAssistantDay(day: string, accountUuid: string): Promise<DayDeletion> {
    return deleteDay(this.dayDeletionParts(), day, accountUuid);
  }

  getRecentApps(days = 7): Promise<RecentApp[]> {
    return this.recentApps.list(days);
  }

  /** Gives everything stored under an account's old id to its new one. Safe to repeat. */
  moveAccountData(from: string, to: string): Promise<void> {
    return moveAccountData(
      {
        database: this.db,
        timers: this.timers,
        settings: this.settings,
        manualBlocks: this.manualBlocks,
        projectGuess: this.projectGuess,
        guessRules: this.guessRules,
        stamps: this.stamps,
      },
      from,
      to,
    );
  }

  /** Removes the Time Assistant data of an account that is gone; that of a stored one stays. */
  deleteAccountTimeAssistantData(accountUuid: string): Promise<number> {
    return deleteAccountData(
      {
        database: this.db,
        accounts: this.accounts,
        projectGuess: this.projectGuess,
        guessRules: this.guessRules,
        stamps: this.stamps,
      },
      accountUuid,
    );
  }

  /** Rules, app info, timers, accounts and settings stay. */
  async clearAllTimeAssistantData(): Promise<number> {
    const ids = await this.activity.clear([...ACCOUNT_TYPES, 'timeAssistantActivity'], () =>
      this.projectGuess.clear(),
    );
    await this.damagedCopies.removeAll();
    return ids.size;
  }

  /** Moves the recorded events of older versions out of the database, once a run. */
  ensureRawEventsMigrated(options?: Partial<RawEventMove>): Promise<MoveOutcome> {
    return this.activity.ensureMoved(options);
  }

  /** Writes the database anew without what changed or went since; part of the housekeeping. */
  async compact(): Promise<void> {
    await this.db.compact();
    await this.damagedCopies.removeOld();
  }

  /** Answers once nothing is being written, so that the files can be copied or replaced. */
  async quiesce(): Promise<void> {
    await this.dateRepair;
    await this.activity.quiesce();
    await Promise.allSettled([this.projectGuess.flush(), this.guessRules.flush()]);
  }

  /** With `salvage` also what can be read of a database that is too damaged to be used. */
  async exportAll({ salvage = false } = {}): Promise<StoredDocument[]> {
    const documents = await (salvage ? this.db.salvage() : this.db.find({}));
    const ids = new Set(documents.map(({ _id }) => _id));
    const events = await this.rawEvents.find({}, { transient: true });
    return [...documents, ...events.filter(({ _id }) => !ids.has(_id))];
  }

  private dayDeletionParts(): DayDeletionParts {
    return {
      accounts: this.accounts,
      activity: this.activity,
      suggestions: this.suggestions,
      projectGuess: this.projectGuess,
      stamps: this.stamps,
    };
  }
}
