import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import type { ReadyItem } from '../dialogs/log/records';
import type { LoggableItem, SplitRequest } from '../shared/records';
import { useDialogs } from '../shared/useDialogs';
import type { SuggestionListItem } from '../timeline/useSuggestionList';
import type { Timelog } from '../window/records';
import type { TimeSpan } from './useRangeDrawing';

/** What each dialog was opened with. */
interface DialogSubjects {
  logTime: LoggableItem;
  editItem: SuggestionListItem;
  pickProject: SuggestionListItem;
  editTimelog: Timelog;
  createTimeBlock: TimeSpan;
  splitBlock: SplitRequest;
  mergeBlocks: readonly WorkBlock[];
  logAllReady: readonly ReadyItem[];
}

/** What is open over the timeline: `TimelineDialogs.vue` shows it. */
export const useTimelineDialogs = () => useDialogs<DialogSubjects>();

export type TimelineDialogs = ReturnType<typeof useTimelineDialogs>;
