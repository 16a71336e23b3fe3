import type { WorkBlock } from '@common/time-assistant/records';
import { shallowReactive } from 'vue';
import type { ReadyItem } from '../dialogs/log/records';
import type { LoggableItem, SplitRequest } from '../shared/records';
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

export type DialogName = keyof DialogSubjects;

/**
 * What is open over the timeline, with its own copy of the item, so that a reload changes nothing
 * under the person's hands. `TimelineDialogs.vue` shows it.
 */
export function useTimelineDialogs() {
  /** They stay when a dialog closes: it still shows them as it fades. */
  const subjects = shallowReactive<Partial<DialogSubjects>>({});
  const state = shallowReactive<{ open: DialogName | null }>({ open: null });

  return {
    state,
    subjects,
    open<Name extends DialogName>(name: Name, subject: DialogSubjects[Name]): void {
      // A copy, since the same item may be opened again, and then the dialog begins anew.
      const copy = Array.isArray(subject) ? [...subject] : { ...subject };
      Object.assign(subjects, { [name]: copy });
      state.open = name;
    },
    close(): void {
      state.open = null;
    },
  };
}

export type TimelineDialogs = ReturnType<typeof useTimelineDialogs>;
