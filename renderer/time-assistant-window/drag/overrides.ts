import { reactive } from 'vue';
import type { DraggedTimes } from './drag-times';
import type { DragOverride } from './records';

/** The times that entries were given here, until the service's own are there. */
export function createOverrides() {
  const overrides = reactive(new Map<string, DragOverride>());

  return {
    overrides: overrides as ReadonlyMap<string, DragOverride>,

    /** While they are being saved. What came of it is said by one of the two answers. */
    show(id: string, times: DraggedTimes): { keep: () => void; putBack: () => void } {
      const before = overrides.get(id);
      overrides.set(id, { ...times, saving: true });
      return {
        keep: () => void overrides.set(id, { ...times, saving: false }),
        putBack() {
          // An earlier change that was saved still counts: the day may not have loaded since.
          if (before?.saving === false) overrides.set(id, before);
          else overrides.delete(id);
        },
      };
    },

    clearSettled(): void {
      for (const [id, { saving }] of overrides) if (!saving) overrides.delete(id);
    },
  };
}
