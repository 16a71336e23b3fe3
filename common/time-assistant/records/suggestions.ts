import type { ServiceId } from '../../service/ids';
import type { ActivityCategory, TimeRange } from './activity';
import type { GuessSources, ProjectGuess } from './guesses';
import type { AppBreakdownEntry, BackgroundSpan, Confidence } from './work-blocks';

/** The project and task that time goes to. */
export interface LogTarget {
  projectId: ServiceId | null;
  projectName: string | null;
  taskId: ServiceId | null;
  taskName: string | null;
}

/** "accepted" and "edited" are ready to log, "discarded" is shown as hidden. */
export type SuggestionStatus = 'pending' | 'accepted' | 'edited' | 'logged' | 'discarded';

/** A proposed time log. */
export interface SuggestedLog extends LogTarget {
  id: string;
  description: string;
  startTime: number;
  endTime: number;
  duration: number;
  /** The user's own length. */
  editedDuration: number | null;
  date: string;
  accountUuid: string | null;
  category: ActivityCategory;
  confidence: Confidence;
  confidenceScore: number;
  appBreakdown: AppBreakdownEntry[];
  workBlockIds: string[];
  sessionIds: string[];
  rawEventIds: string[];
  status: SuggestionStatus;
  billable?: boolean | null;
  /** The service's time log that it became. */
  timeLogId: ServiceId | null;
  /** What was logged in the end; only pages know it. */
  timelog?: TimeRange & { minutes: number };
  loggedProject?: LogTarget | null;
  originalStartTime?: number | null;
  originalEndTime?: number | null;
  mergedPartCount?: number;
  /** Made by a split: it has no block of its own. */
  manualSuggestion?: boolean;
  splitFromId?: string | null;
  label?: string | null;
  ticketId?: string | null;
  backgroundSpans?: BackgroundSpan[];
  /** An edited state that no rebuilt suggestion took up. */
  surfacedOrphan?: boolean;
  /** The id that its edits are stored under, when it had another one then. */
  storedAs?: string;
  projectGuesses?: ProjectGuess[];
  guessSources?: GuessSources | null;
}
