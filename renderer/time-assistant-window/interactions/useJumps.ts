import { isSameId, type ServiceId } from '@common/service/ids';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { ShallowRef } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import type { SelectedSuggestion } from '../cards/suggestions/records';
import type { PlacedCard } from '../timeline/canvas/beside-each-other';
import { useFlash } from '../timeline/useFlash';
import type { TimelineGeometry } from '../timeline/useTimelineGeometry';
import type { TimelineScroll } from '../timeline/useTimelineScroll';
import type { DrawnTimelog } from '../window/records';

interface JumpInputs {
  suggestions: () => readonly SuggestedLog[];
  /** Everything that the Calendar column shows. */
  entries: () => readonly CalendarEntry[];
  loggedCards: () => readonly PlacedCard<DrawnTimelog>[];
  geometry: TimelineGeometry;
  scroll: TimelineScroll;
  /** In the Suggestions panel; false when there is no such card. */
  showCard: (itemId: string) => Promise<boolean>;
}

export interface Jumps {
  /** The time log that stands out, for the canvas has just gone to it. */
  flashedTimelog: Readonly<ShallowRef<ServiceId | null>>;
  toBlockCard(blockId: string): void;
  toEntryCard(entryId: string): Promise<void>;
  toTime(suggestion: SelectedSuggestion): void;
}

/** The ways between the canvas and the Suggestions panel: a click goes to what belongs together. */
export function useJumps(inputs: JumpInputs): Jumps {
  const { suggestions, entries, loggedCards, geometry, scroll, showCard } = inputs;
  const { flashed, flash } = useFlash<ServiceId>();

  const loggedCardOf = (id: unknown) => loggedCards().find(({ item }) => isSameId(item.id, id));

  return {
    flashedTimelog: flashed,
    toBlockCard(blockId) {
      const suggestion = suggestions().find(({ workBlockIds }) => workBlockIds.includes(blockId));
      if (suggestion) void showCard(suggestion.id);
    },
    async toEntryCard(entryId) {
      if (await showCard(entryId)) return;
      const { timelog } = entries().find(({ id }) => id === entryId) ?? {};
      const card = loggedCardOf(timelog?.id);
      if (!card) return;
      scroll.goTo(card.top + card.height / 2);
      flash(card.item.id);
    },
    toTime({ startTime, timeLogId }) {
      const start = loggedCardOf(timeLogId)?.item.startTime ?? startTime;
      if (start) scroll.goTo(geometry.tsToY(start));
    },
  };
}
