import { reactive } from 'vue';
import type { DraggedTimes } from './drag-times';
import type { DragOverride } from './records';

interface SavedOverride extends DragOverride {
  /** On the page's own clock; null while it is being saved. */
  savedAt: number | null;
}

/** The times that entries were given here, until the service's own are there. */
export function createOverrides() {
  const overrides = reactive(new Map<string, SavedOverride>());

  return {
    overrides: overrides as ReadonlyMap<string, DragOverride>,

    /** While they are being saved. What came of it is said by one of the two answers. */
    show(id: string, times: DraggedTimes): { keep: () => void; putBack: () => void } {
      const before = overrides.get(id);
      overrides.set(id, { ...times, saving: true, savedAt: null });
      return {
        keep: () => void overrides.set(id, { ...times, saving: false, savedAt: performance.now() }),
        putBack() {
          // An earlier change that was saved still counts: the day may not have loaded since.
          if (before?.saving === false) overrides.set(id, before);
          else overrides.delete(id);
        },
      };
    },

    /** The service's list is there, as it was asked for at that time: it knows what was saved before. */
    settle(askedAt: number): void {
      for (const [id, { savedAt }] of overrides) {
        if (savedAt !== null && savedAt <= askedAt) overrides.delete(id);
      }
    },
  };
}
