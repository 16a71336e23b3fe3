import type { ServiceId } from '@common/service/ids';
import type { ActivityCategory } from '@common/time-assistant/records/activity';
import type { GuessSources } from '@common/time-assistant/records/guesses';
import type { GuessRule, RuleField } from '@common/time-assistant/records/rules';
import type { LogTarget } from '@common/time-assistant/records/suggestions';

/** Why a project was proposed. */
export interface GuessInfo {
  confidenceLabel: string;
  reason: string;
  sources: GuessSources | null;
}

/** One thing to log: what cards hand to the log dialog, also as the text of a drag. */
export interface SuggestedLogItem extends LogTarget {
  type: 'suggested-log';
  id: string;
  title: string;
  description: string;
  startTime: number;
  endTime: number;
  duration: number;
  editedDuration: number | null;
  /** Null: as the default says. */
  billable: boolean | null;
  guessInfo?: GuessInfo | null;
  guessSources?: GuessSources | null;
  category?: ActivityCategory;
  sessionIds?: string[];
  /** Calendar entries only; with it the time is logged on the event itself. */
  calendarId?: ServiceId | null;
  _isCalendarEvent?: true;
}

/** A time range that somebody drew on the canvas. */
export interface DrawnRange {
  id: null;
  /** ISO 8601. */
  startTime: string;
  duration: number;
  description: '';
}

export type LoggableItem = SuggestedLogItem | DrawnRange;

/** Where to cut a work block in two, and what comes of it. Times and lengths in milliseconds. */
export interface SplitRequest {
  blockId: string;
  splitTimestampMs: number;
  firstDurationMs: number;
  secondDurationMs: number;
  firstStart: number;
  firstEnd: number;
  secondStart: number;
  secondEnd: number;
  blockLabel: string;
}

/** A rule that would have matched some activity. */
export interface RuleProposal {
  field: Exclude<RuleField, 'any'>;
  matchType: 'contains';
  pattern: string;
}

export type RuleTarget = GuessRule['target'];

/** What the rules editor is opened on; the missing fields get their defaults. */
export interface RuleDraft extends Partial<Omit<GuessRule, 'target'>> {
  target?: Partial<RuleTarget>;
}

/** A proposal with the project that the person chose. */
export interface RuleToOpen extends RuleProposal {
  target: RuleTarget;
}

/** A task that the AI picked for a suggestion. */
export interface TaskPick {
  taskId: string;
  taskName: string;
  projectId: string | null;
  projectName: string;
  reason: string;
}

/** A task as the dialogs hold it. */
export interface ChosenTask {
  id: ServiceId;
  name: string;
  projectId: ServiceId | null;
  /** 0 without an estimate. */
  estimateMinutes?: number;
}
