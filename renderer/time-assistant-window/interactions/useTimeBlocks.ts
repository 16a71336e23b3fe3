import type { ServiceId } from '@common/service/ids';
import { tsToLocalDateStr } from '@common/time/local-day';
import { computed, shallowReactive, shallowRef, watch, type ComputedRef } from 'vue';
import type { CalendarEntry, FilledTask } from '../calendar/records';
import type { TimeBlockDraft } from '../dialogs/time/records';
import type { DragOptions } from '../drag/records';
import { useTimeBlockDrag, type TimeBlockDrag } from '../drag/useTimeBlockDrag';
import type { TimeBlockUpdate } from '../window/records';
import { draftBlock } from './draft-block';
import type { TimeSpan } from './useRangeDrawing';

interface TimeBlockInputs extends DragOptions {
  timeBlocks: () => readonly CalendarEntry[];
  /** When the service was asked for them, on the page's own clock. */
  askedAt: () => number;
  onChanged: (update: TimeBlockUpdate) => void;
  onTimelogDeleted: (deletion: { id: ServiceId; uncertain?: boolean }) => void;
}

export interface TimeBlocks extends TimeBlockDrag {
  /** With their dragged times and new tasks, without deleted ones, and with the draft. */
  shownBlocks: ComputedRef<readonly CalendarEntry[]>;
  /** What the create dialog is about to make; null drops it. */
  setDraft(draft: TimeBlockDraft | null): void;
  /** It was made: the draft stays until the block itself is there. By now there may be another one. */
  keepDraft(made: TimeSpan): void;
  fillTask(blockId: string, task: FilledTask): void;
}

/** The time blocks of the canvas, with what is being done to them here. */
export function useTimeBlocks(inputs: TimeBlockInputs): TimeBlocks {
  const { timeBlocks, askedAt, getAccount, getDayStartTs } = inputs;
  const filledTasks = shallowReactive(new Map<string, FilledTask>());
  const draft = shallowRef<TimeBlockDraft | null>(null);
  /** Null until it is more than a draft. */
  let madeAt: number | null = null;

  /** A task that a log has just given to a block shows before the service reports it. */
  function withFilledTask(block: CalendarEntry): CalendarEntry {
    const task = filledTasks.get(block.id);
    const { timeBlock } = block;
    if (!task || !timeBlock || timeBlock.taskId || task.accountUuid !== getAccount()?.uuid) {
      return block;
    }
    const { taskId, taskName, isBillable } = task;
    return { ...block, title: taskName, timeBlock: { ...timeBlock, taskId, taskName, isBillable } };
  }

  const currentBlocks = computed(() => timeBlocks().map(withFilledTask));
  const dragging = useTimeBlockDrag({ ...inputs, timeBlocks: () => currentBlocks.value });
  const { drag, overrides, removedIds } = dragging;

  function withDraggedTimes(block: CalendarEntry): CalendarEntry {
    const times = drag.value?.id === block.id ? drag.value : overrides.get(block.id);
    if (!times) return block;
    const { startTs: startTime, endTs: endTime } = times;
    return { ...block, startTime, endTime, duration: endTime - startTime };
  }

  const shownDraft = computed(() => {
    const dayStartTs = getDayStartTs();
    if (!draft.value || dayStartTs === null) return [];
    const isOnDay = tsToLocalDateStr(draft.value.startTs) === tsToLocalDateStr(dayStartTs);
    return isOnDay ? [draftBlock(draft.value)] : [];
  });

  const shownBlocks = computed(() => [
    ...currentBlocks.value.filter(({ id }) => !removedIds.has(id)).map(withDraggedTimes),
    ...shownDraft.value,
  ]);

  // Also when it lists nothing new: the news can come before the answer to what was done here.
  watch([timeBlocks, askedAt], ([blocks, readSince]) => {
    dragging.settle(blocks, readSince);
    const withoutTask = new Set(
      blocks.filter(({ timeBlock }) => !timeBlock?.taskId).map(({ id }) => id),
    );
    for (const [id, { accountUuid }] of filledTasks) {
      const isKept = withoutTask.has(id) && accountUuid === getAccount()?.uuid;
      if (!isKept) filledTasks.delete(id);
    }
    if (madeAt !== null && madeAt <= readSince) draft.value = null;
  });

  return {
    ...dragging,
    shownBlocks,
    setDraft(next) {
      // The dialog closes once the block is made, which the day may not show yet.
      if (!next && madeAt !== null) return;
      draft.value = next;
      madeAt = null;
    },
    keepDraft({ startTs, endTs }) {
      const isShown = draft.value?.startTs === startTs && draft.value.endTs === endTs;
      if (isShown) madeAt = performance.now();
    },
    fillTask: (blockId, task) => void filledTasks.set(blockId, task),
  };
}
