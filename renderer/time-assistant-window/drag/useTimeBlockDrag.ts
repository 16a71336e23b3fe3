import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet, type ServiceId } from '@common/service/ids';
import { apiClient } from '@shared/api/api-client';
import { isMaybeSaved } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useLogger } from '@shared/page/useLogger';
import { reactive, type ShallowRef } from 'vue';
import { DAY_MS } from '../calendar/all-day';
import { blockTimelogId, isBlockLogged } from '../calendar/block-timelog';
import type { CalendarEntry } from '../calendar/records';
import { isTimelogGone as isGone, unansweredChangeText } from '../dialogs/time/timelog-errors';
import { eventEditErrorText } from '../shared/event-edits';
import type { TimeBlockUpdate } from '../window/records';
import { successMessage } from './drag-texts';
import type { DraggedTimes } from './drag-times';
import { createOverrides } from './overrides';
import type { DeleteAction, DragKind, DragOptions, DragOverride, DragState } from './records';
import { blockUrl, deleteActionOf, timeBlockMove } from './time-block-edit';
import { createUndoOffers } from './undo-offers';
import { useDragGesture } from './useDragGesture';
import { useTimeBlockDeletion } from './useTimeBlockDeletion';

export interface TimeBlockDragOptions extends DragOptions {
  /** As they are now: a block can be given a task, say, while it is dragged. */
  timeBlocks: () => readonly CalendarEntry[];
  onChanged: (update: TimeBlockUpdate) => void;
  onTimelogDeleted: (deletion: { id: ServiceId; uncertain?: boolean }) => void;
}

export interface TimeBlockDrag {
  drag: Readonly<ShallowRef<DragState | null>>;
  overrides: ReadonlyMap<string, DragOverride>;
  busyIds: ReadonlySet<string>;
  /** Deleted here; the service may still list them. */
  removedIds: ReadonlySet<string>;
  canDrag(block: CalendarEntry): boolean;
  deleteAction(block: CalendarEntry): DeleteAction;
  begin(block: CalendarEntry, kind: DragKind, press: MouseEvent): void;
  /** Asks first. */
  deleteBlock(block: CalendarEntry): Promise<void>;
  /** Whenever the time blocks were read again, with the time at which they were asked for. */
  settle(blocks: readonly CalendarEntry[], askedAt: number): void;
  /** Withdraws a pending "Undo", whose block is about to change otherwise. */
  invalidateUndo(blockId: string): void;
  /**
   * Waits for a change that is on its way: the service logs a block as it knows it. False when the
   * block didn't become what the person saw.
   */
  whenSaved(blockId: string): Promise<boolean>;
}

interface DroppedBlock {
  block: CalendarEntry;
  kind: DragKind;
  before: DraggedTimes;
  after: DraggedTimes;
  account: AccountRecord | null;
}

interface Move {
  block: CalendarEntry;
  times: DraggedTimes;
  account: AccountRecord | null;
  failure: string;
}

/** Moves, resizes and deletes time blocks. */
export function useTimeBlockDrag(options: TimeBlockDragOptions): TimeBlockDrag {
  const { getDayStartTs, getAccount, timeBlocks, onChanged } = options;
  const logger = useLogger();
  const toasts = useToasts();
  const gesture = useDragGesture();
  const overrides = createOverrides();
  const undos = createUndoOffers();
  const busyIds = reactive(new Set<string>());
  const moves = new Map<string, Promise<boolean>>();

  const currentOf = (block: CalendarEntry): CalendarEntry =>
    timeBlocks().find(({ id }) => id === block.id) ?? block;

  const deletion = useTimeBlockDeletion({ ...options, busyIds, undos, currentOf });

  function canDrag(block: CalendarEntry): boolean {
    const { id, calendarId, timeBlock, startTime, endTime } = block;
    const dayStartTs = getDayStartTs();
    const isMovable = block.isTimeBlock && !block.disabled && !block.inAllDayStrip;
    return (
      isMovable &&
      id !== '' &&
      !busyIds.has(id) &&
      isIdSet(calendarId) &&
      isIdSet(timeBlock?.projectId) &&
      (!isBlockLogged(block) || blockTimelogId(block) !== null) &&
      dayStartTs !== null &&
      startTime >= dayStartTs &&
      endTime > startTime &&
      endTime <= dayStartTs + DAY_MS
    );
  }

  function begin(block: CalendarEntry, kind: DragKind, press: MouseEvent): void {
    const dayStartTs = getDayStartTs();
    if (dayStartTs === null || !canDrag(block)) return;
    const { id, startTime: startTs, endTime: endTs } = block;
    const before = { startTs, endTs, minutes: (endTs - startTs) / 60_000 };
    const account = getAccount();
    gesture.begin(press, {
      ...before,
      id,
      kind,
      dayStartTs,
      onDropped(after) {
        if (after.startTs === startTs && after.endTs === endTs) return;
        void save({ block, kind, before, after, account });
      },
    });
  }

  async function save({ block, kind, before, after, account }: DroppedBlock): Promise<void> {
    const isUntouched = undos.touch(block.id);
    const failure = 'Changing a time block failed';
    if (!(await move({ block, times: after, account, failure }))) return;
    const message = successMessage(kind, after);
    if (!isUntouched()) {
      toasts.success(message);
      return;
    }
    undos.offer(block.id, message, () => {
      if (busyIds.has(block.id) || deletion.removedIds.has(block.id)) return;
      undos.touch(block.id);
      void move({
        block,
        times: before,
        account,
        failure: 'Undoing a time block change failed',
      });
    });
  }

  function move(change: Move): Promise<boolean> {
    const { id } = change.block;
    const moved = send(change);
    moves.set(id, moved);
    void moved.then(() => moves.delete(id));
    return moved;
  }

  async function send({ block, times, account, failure }: Move): Promise<boolean> {
    const current = currentOf(block);
    const { id: eventId, calendarId } = current;
    const logged = isBlockLogged(current);
    const shown = overrides.show(eventId, times);
    busyIds.add(eventId);
    void logger.info('TimeAssistant', 'Changing a time block', { calendarId, eventId, logged });
    try {
      const client = apiClient.forAccount(account);
      await client.patch(blockUrl(current), timeBlockMove(current, times.startTs, times.endTs));
      shown.keep();
      onChanged({ eventId, logged });
      return true;
    } catch (error) {
      void logger.error('TimeAssistant', failure, { eventId, error: messageOf(error) });
      shown.putBack();
      const isUncertain = isMaybeSaved(error);
      toasts.error(isUncertain ? unansweredChangeText : eventEditErrorText(error));
      if (isUncertain) onChanged({ eventId, logged, uncertain: true });
      else if (isGone(error)) onChanged({ eventId, logged, deleted: true });
      return false;
    } finally {
      busyIds.delete(eventId);
    }
  }

  return {
    drag: gesture.drag,
    overrides: overrides.overrides,
    busyIds,
    removedIds: deletion.removedIds,
    canDrag,
    deleteAction: (block) => deleteActionOf(block, busyIds.has(block.id)),
    begin,
    deleteBlock: deletion.deleteBlock,
    settle(blocks, askedAt) {
      overrides.settle(askedAt);
      deletion.forgetUnlisted(blocks);
    },
    whenSaved: async (blockId) => (await moves.get(blockId)) ?? !busyIds.has(blockId),
    invalidateUndo(blockId) {
      undos.touch(blockId);
      // It would be logged at one time and then moved to another.
      if (gesture.drag.value?.id === blockId) gesture.cancel();
    },
  };
}
