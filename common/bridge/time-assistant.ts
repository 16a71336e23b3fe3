import type { RangeActivity } from '../time-assistant/records/activity';
import type {
  AppInfo,
  RecentApp,
  ScreenPermission,
  TimeAssistantStatus,
} from '../time-assistant/records/capture';
import type {
  DayDeletion,
  DayDeletionPreview,
  DayTimeline,
  DayToReview,
} from '../time-assistant/records/day';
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
} from '../time-assistant/records/edits';
import type { GuessRule, RulePreview } from '../time-assistant/records/rules';
import { message, request, signal, typed } from './operation';

type Account = string | null;
/** Without the Time Assistant an edit answers nothing. */
type Edited<T> = T | null | undefined;

/** Recording, the days it gives and the user's edits. Days are "YYYY-MM-DD", times ms. */
export const timeAssistant = {
  timeAssistantPause: request(
    'time-assistant-pause',
    typed<(pause?: { minutes: number }) => TimeAssistantStatus>(),
    ([pause]: [pause?: { minutes?: unknown }]) => {
      const minutes = pause?.minutes;
      return typeof minutes === 'number' && Number.isFinite(minutes) ? [{ minutes }] : [];
    },
  ),
  timeAssistantResume: request('time-assistant-resume', typed<() => TimeAssistantStatus>()),
  timeAssistantGetStatus: request('time-assistant-get-status', typed<() => TimeAssistantStatus>()),
  timeAssistantCheckPermission: request(
    'time-assistant-check-permission',
    typed<() => ScreenPermission>(),
  ),
  /** By app name. */
  timeAssistantGetAppInfo: request(
    'time-assistant-get-app-info',
    typed<() => Record<string, AppInfo>>(),
  ),
  /** The number of records removed. */
  timeAssistantClearData: request('time-assistant-clear-data', typed<() => number>()),
  timeAssistantRecentApps: request('time-assistant-recent-apps', typed<() => RecentApp[]>()),
  timeAssistantPreviewDeleteDay: request(
    'time-assistant-preview-delete-day',
    typed<(date: string, account: Account) => DayDeletionPreview>(),
  ),
  timeAssistantDeleteDay: request(
    'time-assistant-delete-day',
    typed<(date: string, account: Account) => DayDeletion>(),
  ),
  getDayTimeline: request(
    'time-assistant-get-day-timeline',
    typed<(date: string, account: Account) => DayTimeline>(),
  ),
  timeAssistantGetRangeActivity: request(
    'time-assistant-get-range-activity',
    typed<(account: Account, startMs: number, endMs: number) => RangeActivity>(),
  ),

  acceptSuggestion: request(
    'time-assistant-accept-suggestion',
    typed<
      (
        id: string,
        date: string,
        account: Account,
        details: LoggedDetails,
      ) => Edited<SuggestedLogState>
    >(),
  ),
  revertLoggedSuggestion: request(
    'time-assistant-revert-logged-suggestion',
    typed<(id: string, date: string, account: Account) => Edited<SuggestedLogState>>(),
  ),
  discardSuggestion: request(
    'time-assistant-discard-suggestion',
    typed<(id: string, date: string, account: Account) => void>(),
  ),
  restoreSuggestion: request(
    'time-assistant-restore-suggestion',
    typed<(id: string, date: string, account: Account) => void>(),
  ),
  updateSuggestion: request(
    'time-assistant-update-suggestion',
    typed<
      (
        id: string,
        date: string,
        account: Account,
        changes: SuggestionChanges,
      ) => Edited<SuggestedLogState>
    >(),
  ),
  splitSuggestion: request(
    'time-assistant-split-suggestion',
    typed<(id: string, atMs: number, date: string, account: Account) => Edited<SuggestionSplit>>(),
  ),
  splitWorkBlock: request(
    'time-assistant-split-work-block',
    typed<(blockId: string, atMs: number, date: string, account: Account) => WorkBlockSplit>(),
  ),
  mergeWorkBlocks: request(
    'time-assistant-merge-work-blocks',
    typed<(blockIds: string[], date: string, account: Account) => WorkBlockMerge>(),
  ),
  mergeWorkBlocksAroundLogged: request(
    'time-assistant-merge-around-logged',
    typed<(blockIds: string[], date: string, account: Account) => MergeAroundLogged>(),
  ),
  unmergeSuggestion: request(
    'time-assistant-unmerge-suggestion',
    typed<(id: string, date: string, account: Account) => Unmerge>(),
  ),
  /** The ids that changed. */
  setSuggestionsHidden: request(
    'time-assistant-set-suggestions-hidden',
    typed<(ids: string[], hidden: boolean, date: string, account: Account) => string[]>(),
  ),
  getDaysToReview: request(
    'time-assistant-get-days-to-review',
    typed<(account: Account) => DayToReview[]>(),
  ),

  getTimeAssistantRules: request(
    'time-assistant-get-rules',
    typed<(account: Account) => GuessRule[]>(),
  ),
  saveTimeAssistantRules: request(
    'time-assistant-save-rules',
    typed<(account: Account, rules: GuessRule[]) => GuessRule[]>(),
  ),
  previewTimeAssistantRules: request(
    'time-assistant-preview-rules',
    typed<(date: string, account: Account, rules: GuessRule[]) => RulePreview[]>(),
  ),

  getCalendarEventStates: request(
    'time-assistant-get-calendar-event-states',
    typed<(account: Account) => CalendarEventState[]>(),
  ),
  updateCalendarEvent: request(
    'time-assistant-update-calendar-event',
    typed<
      (id: string, account: Account, changes: CalendarEventChanges) => Edited<CalendarEventState>
    >(),
  ),
  discardCalendarEvent: request(
    'time-assistant-discard-calendar-event',
    typed<(id: string, account: Account) => void>(),
  ),
  restoreCalendarEvent: request(
    'time-assistant-restore-calendar-event',
    typed<(id: string, account: Account) => void>(),
  ),

  openTimeAssistantTab: message('show-time-assistant'),
  onTimeAssistantRefresh: signal('time-assistant-refresh'),
};
