import type { DataManager } from '@main/data/data-manager';

/** What the pipeline reads and writes of the local data. */
export type PipelineData = Pick<
  DataManager,
  | 'getRawEvents'
  | 'getSuggestedLogs'
  | 'upsertSuggestedLogState'
  | 'clearSuggestedLogStates'
  | 'getManualBlockBoundaries'
  | 'addManualBlockBoundary'
  | 'removeManualBlockBoundary'
  | 'getManualBlockMerges'
  | 'addManualBlockMerge'
  | 'replaceManualBlockMergesWithin'
  | 'getCalendarEventStates'
  | 'upsertCalendarEventState'
  | 'timeAssistantDayStamp'
  | 'getAccount'
  | 'projectGuess'
  | 'guessRules'
>;

export type AccountId = string | null;

/** Where an edit is made: on a day that a page shows, for an account. */
export interface Place {
  date: string;
  accountUuid: AccountId;
}
