import type { ServiceId } from '@common/service/ids';

/** What the canvas goes to when a suggestion is clicked. */
export interface SelectedSuggestion {
  id: string;
  startTime: number;
  timeLogId: ServiceId | null;
}

export interface SuggestionId {
  id: string;
}
