import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { shallowReactive } from 'vue';
import type { CalendarEntry } from '../calendar/records';

interface HoverLinkInputs {
  suggestions: () => readonly SuggestedLog[];
  calendarEvents: () => readonly CalendarEntry[];
}

interface Highlighted {
  /** The work block, calendar entry and time log of the suggestion that is pointed at. */
  blockId: string | null;
  entryId: string | null;
  timeLogId: ServiceId | null;
  /** The suggestion or calendar event of what is pointed at on the canvas. */
  itemId: string | null;
}

export interface HoverLinks {
  /** Each field redraws only the column that reads it. */
  highlighted: Readonly<Highlighted>;
  pointAtItem(id: string | null): void;
  pointAtBlock(id: string | null): void;
  pointAtEntry(id: string | null): void;
  pointAtTimelog(id: ServiceId | null): void;
}

/** What belongs together stands out together: null when the pointer leaves. */
export function useHoverLinks({ suggestions, calendarEvents }: HoverLinkInputs): HoverLinks {
  const highlighted = shallowReactive<Highlighted>({
    blockId: null,
    entryId: null,
    timeLogId: null,
    itemId: null,
  });

  return {
    highlighted,
    pointAtItem(id) {
      const suggestion = id === null ? undefined : suggestions().find((one) => one.id === id);
      highlighted.blockId = suggestion?.workBlockIds[0] ?? null;
      highlighted.timeLogId = suggestion?.timeLogId ?? null;
      highlighted.entryId = id;
    },
    pointAtBlock(id) {
      highlighted.itemId =
        id === null
          ? null
          : (suggestions().find(({ workBlockIds }) => workBlockIds.includes(id))?.id ?? null);
    },
    pointAtEntry(id) {
      highlighted.itemId = id;
    },
    pointAtTimelog(id) {
      highlighted.itemId = isIdSet(id)
        ? (suggestions().find(({ timeLogId }) => isSameId(timeLogId, id))?.id ??
          calendarEvents().find(({ timelog }) => isSameId(timelog?.id, id))?.id ??
          null)
        : null;
    },
  };
}
