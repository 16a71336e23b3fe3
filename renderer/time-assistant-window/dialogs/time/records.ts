import type { ServiceId } from '@common/service/ids';
import type { TimelogChanges } from '@common/time-logging/timelog-edits';

/** What a dialog is about to make of a drawn range. Times in milliseconds. */
export interface TimeBlockDraft {
  startTs: number;
  endTs: number;
  projectId: ServiceId | null;
  projectName: string;
  taskId: ServiceId | null;
  taskName: string;
}

export interface CreatedTimeBlock {
  startTs: number;
  endTs: number;
  projectId: ServiceId;
  taskId: ServiceId | null;
  description: string;
  /** The service didn't answer: only the next load tells. */
  uncertain?: boolean;
}

/**
 * What became of an edit. Functions, because the dialog may have been closed by then, and a component
 * that is gone sends no events.
 */
export interface TimelogReports {
  onSaved: (update: { id: ServiceId; changes: TimelogChanges; uncertain?: boolean }) => void;
  onDeleted: (deletion: { id: ServiceId; uncertain?: boolean }) => void;
}
