import { setImmediate as otherWork } from 'node:timers/promises';

import { messageOf } from '@common/errors/message-of';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { DayTimeline, DayToReview } from '@common/time-assistant/records/day';
import type {
  CalendarEventChanges,
  CalendarEventState,
  LoggedDetails,
  MergeAroundLogged,
  SuggestedLogState,
  SuggestionChanges,
  SuggestionSplit,
  Unmerge,
  WorkBlockMerge,
  WorkBlockSplit,
} from '@common/time-assistant/records/edits';
import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { normaliseRule, RULE_LIMITS } from '@common/time-assistant/rules/rule';
import { previewRules } from '@common/time-assistant/rules/rule-preview';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { log } from '@main/shared/logger';

import { limitedPatternTest } from '../guess/pattern-limit';
import type { Tuning } from '../tuning';
import { DayBuilder } from './day-build';
import { DaysToReview } from './days-to-review';
import {
  discardCalendarEvent,
  restoreCalendarEvent,
  updateCalendarEvent,
} from './edits/calendar-edits';
import { mergeWorkBlocks, mergeWorkBlocksAroundLogged } from './edits/merge-blocks';
import { splitWorkBlock } from './edits/split-block';
import { splitSuggestion } from './edits/split-suggestion';
import {
  acceptSuggestion,
  discardSuggestion,
  restoreSuggestion,
  revertLoggedSuggestion,
  setSuggestionsHidden,
  updateSuggestion,
} from './edits/suggestion-edits';
import { moveDisplacedStates } from './edits/take-over-state';
import { unmergeSuggestion } from './edits/unmerge';
import { MemoryBackfill } from './memory-backfill';
import type { AccountId, PipelineData } from './pipeline-data';
import { rememberProjects, withProjectGuesses } from './project-guesses';
import { sessionsByIds } from './sessions-by-id';
import { ShownItems } from './shown-items';
import { TimelineCache } from './timeline-cache';

const REVIEWED_DAYS = 14;

/**
 * Turns recorded activity into a day's timeline, and takes the person's decisions about it. Only the
 * recorded events and these decisions are stored; all the rest is made anew.
 */
export class TimeTrackingPipeline {
  private readonly cache: TimelineCache;
  private readonly review: DaysToReview;
  private readonly backfill: MemoryBackfill;
  private readonly shown = new ShownItems();
  /** An edit is made from what the one before it left. */
  private readonly edits = new SerialQueue();
  private readonly parts;
  private builder: DayBuilder;
  private ownAppIds: readonly string[] = [];

  constructor(
    private readonly data: PipelineData,
    tuning: Partial<Tuning> = {},
  ) {
    this.builder = new DayBuilder(data, tuning);
    this.cache = new TimelineCache(data);
    this.review = new DaysToReview({
      cache: this.cache,
      buildDay: (date, accountUuid) => this.buildOnce(date, accountUuid),
    });
    this.backfill = new MemoryBackfill({
      data,
      rememberDay: async (date, accountUuid) => void (await this.buildOnce(date, accountUuid)),
    });
    const invalidate = (...dates: string[]): void => {
      for (const date of new Set(dates)) {
        this.cache.drop(date);
        this.review.forget(date);
      }
    };
    const getDayTimeline = async (date: string, accountUuid: AccountId): Promise<DayTimeline> => {
      const timeline = await this.timelineOf(date, accountUuid);
      if (!(await moveDisplacedStates(data, timeline, accountUuid))) return timeline;
      invalidate(date);
      return this.timelineOf(date, accountUuid);
    };
    this.parts = { data, days: { getDayTimeline, invalidate, shown: this.shown } };
  }

  /** The app's own names in recorded activity. */
  setGuessOptions({ ownAppIds }: { ownAppIds: readonly string[] }): void {
    this.ownAppIds = ownAppIds.filter(Boolean);
  }

  updateConfig(tuning: Partial<Tuning>): void {
    this.builder = new DayBuilder(this.data, tuning);
    this.makeDaysAnew();
  }

  /** For changes of how days are made. What pages show stays known. */
  makeDaysAnew(): void {
    this.cache.clear();
    this.review.clear();
  }

  /** For days and accounts that were deleted. */
  clearCache(): void {
    this.makeDaysAnew();
    this.shown.clear();
  }

  /** For pages, which then decide about what they were shown. */
  async getDayTimeline(date: string, accountUuid: AccountId): Promise<DayTimeline> {
    const timeline = await this.timelineOf(date, accountUuid);
    this.shown.note(timeline);
    return timeline;
  }

  async getSessions(date: string, accountUuid: AccountId): Promise<ActivitySession[]> {
    return (await this.timelineOf(date, accountUuid)).sessions;
  }

  getDaysToReview(
    accountUuid: AccountId,
    { daysBack = REVIEWED_DAYS } = {},
  ): Promise<DayToReview[]> {
    return this.review.list(accountUuid || null, daysBack);
  }

  async previewRules(date: string, accountUuid: AccountId, rules: unknown): Promise<RulePreview[]> {
    if (!accountUuid) return [];
    const given: unknown[] = Array.isArray(rules)
      ? rules.slice(0, RULE_LIMITS.rulesPerAccount)
      : [];
    const normalised = given
      .map((rule) => normaliseRule(rule, accountUuid))
      .filter((rule): rule is GuessRule => rule !== null);
    const { suggestedLogs, sessions } = await this.timelineOf(date, accountUuid);
    return previewRules({
      rules: normalised,
      suggestions: suggestedLogs,
      sessionsOf: sessionsByIds(sessions),
      accountUuid,
      testPattern: limitedPatternTest(normalised, sessions),
    });
  }

  acceptSuggestion(
    id: string,
    date: string,
    accountUuid: AccountId,
    details: LoggedDetails,
  ): Promise<SuggestedLogState> {
    const place = { date, accountUuid };
    return this.edits.run(() => acceptSuggestion(this.parts, id, place, details));
  }

  revertLoggedSuggestion(
    id: string,
    date: string,
    accountUuid: AccountId,
  ): Promise<SuggestedLogState | null> {
    return this.edits.run(() => revertLoggedSuggestion(this.parts, id, { date, accountUuid }));
  }

  discardSuggestion(id: string, date: string, accountUuid: AccountId): Promise<void> {
    return this.edits.run(() => discardSuggestion(this.parts, id, { date, accountUuid }));
  }

  restoreSuggestion(id: string, date: string, accountUuid: AccountId): Promise<void> {
    return this.edits.run(() => restoreSuggestion(this.parts, id, { date, accountUuid }));
  }

  updateSuggestion(
    id: string,
    date: string,
    accountUuid: AccountId,
    updates: SuggestionChanges,
  ): Promise<SuggestedLogState> {
    const place = { date, accountUuid };
    return this.edits.run(() => updateSuggestion(this.parts, id, place, updates));
  }

  splitSuggestion(
    id: string,
    splitTime: number,
    date: string,
    accountUuid: AccountId,
  ): Promise<SuggestionSplit> {
    const place = { date, accountUuid };
    return this.edits.run(() => splitSuggestion(this.parts, id, splitTime, place));
  }

  splitWorkBlock(
    blockId: string,
    splitTime: number,
    date: string,
    accountUuid: AccountId,
  ): Promise<WorkBlockSplit> {
    const place = { date, accountUuid };
    return this.edits.run(() => splitWorkBlock(this.parts, blockId, splitTime, place));
  }

  mergeWorkBlocks(
    blockIds: readonly string[],
    date: string,
    accountUuid: AccountId,
  ): Promise<WorkBlockMerge> {
    return this.edits.run(() => mergeWorkBlocks(this.parts, blockIds, { date, accountUuid }));
  }

  mergeWorkBlocksAroundLogged(
    blockIds: readonly string[],
    date: string,
    accountUuid: AccountId,
  ): Promise<MergeAroundLogged> {
    const place = { date, accountUuid };
    return this.edits.run(() => mergeWorkBlocksAroundLogged(this.parts, blockIds, place));
  }

  unmergeSuggestion(id: string, date: string, accountUuid: AccountId): Promise<Unmerge> {
    return this.edits.run(() => unmergeSuggestion(this.parts, id, { date, accountUuid }));
  }

  /** Answers the ids that changed. */
  setSuggestionsHidden(
    ids: readonly string[],
    hidden: boolean,
    date: string,
    accountUuid: AccountId,
  ): Promise<string[]> {
    const place = { date, accountUuid };
    return this.edits.run(() => setSuggestionsHidden(this.parts, ids, hidden, place));
  }

  getCalendarEventStates(accountUuid: AccountId): Promise<CalendarEventState[]> {
    return this.data.getCalendarEventStates({ accountUuid });
  }

  updateCalendarEvent(
    id: string,
    accountUuid: AccountId,
    updates: CalendarEventChanges,
  ): Promise<CalendarEventState> {
    return this.edits.run(() => updateCalendarEvent(this.data, id, accountUuid, updates));
  }

  discardCalendarEvent(id: string, accountUuid: AccountId): Promise<void> {
    return this.edits.run(() => discardCalendarEvent(this.data, id, accountUuid));
  }

  restoreCalendarEvent(id: string, accountUuid: AccountId): Promise<void> {
    return this.edits.run(() => restoreCalendarEvent(this.data, id, accountUuid));
  }

  private async timelineOf(date: string, accountUuid: AccountId): Promise<DayTimeline> {
    const account = accountUuid || null;
    const cached = this.cache.get(date, account);
    return cached ?? this.cache.keep(date, account, () => this.buildWithGuesses(date, account));
  }

  private async buildWithGuesses(date: string, accountUuid: AccountId): Promise<DayTimeline> {
    const stamp = this.cache.stampOf(date);
    const timeline = await this.builder.build(date, accountUuid);
    if (!accountUuid || timeline.suggestedLogs.length === 0) return timeline;
    try {
      await otherWork();
      this.learnFrom(timeline, stamp);
      const options = { accountUuid, ownAppIds: this.ownAppIds };
      const suggestedLogs = await withProjectGuesses(this.data, timeline, options);
      this.backfill.start(accountUuid, date);
      return { ...timeline, suggestedLogs };
    } catch (error) {
      this.noteFailedGuesses(error);
      return timeline;
    }
  }

  /** For looks at days that nobody opened: they are neither kept nor guessed at. */
  private async buildOnce(date: string, accountUuid: AccountId): Promise<DayTimeline> {
    const stamp = this.cache.stampOf(date);
    const timeline = await this.builder.build(date, accountUuid, { transient: true });
    try {
      if (accountUuid) this.learnFrom(timeline, stamp);
    } catch (error) {
      this.noteFailedGuesses(error);
    }
    return timeline;
  }

  /** A day that has changed since may have been deleted, and is made again. */
  private learnFrom(timeline: DayTimeline, stamp: string): void {
    if (stamp !== this.cache.stampOf(timeline.date)) return;
    if (rememberProjects(this.data, timeline)) this.cache.dropOthers(timeline.date);
  }

  private noteFailedGuesses(error: unknown): void {
    log('ERROR', 'TimeTrackingPipeline', 'project guesses failed', { error: messageOf(error) });
  }
}
