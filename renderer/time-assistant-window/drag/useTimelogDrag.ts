import type { AccountRecord } from '@common/accounts/records';
import type { ServiceId } from '@common/service/ids';
import type { TimelogChanges } from '@common/time-logging/timelog-edits';
import { isMaybeSaved } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { computed, reactive, type ComputedRef, type ShallowRef } from 'vue';
import {
  isTimelogGone,
  timelogSaveErrorText,
  unansweredChangeText,
} from '../dialogs/time/timelog-errors';
import type { Timelog, TimelogUpdate } from '../window/records';
import { UNDO_MS } from './constants';
import { rangeLabel, successMessage } from './drag-texts';
import { dragChanges, undoChanges, type DraggedTimes } from './drag-times';
import { createOverrides } from './overrides';
import type { DragKind, DragOptions, DragOverride, DragState } from './records';
import { useDragGesture } from './useDragGesture';

interface TimelogDragOptions extends DragOptions {
  /** After every change that was saved or may have been, and when the time log turns out to be gone. */
  onUpdated: (update: TimelogUpdate) => void;
}

export interface TimelogDrag {
  drag: Readonly<ShallowRef<DragState | null>>;
  /** "9:00 AM – 10:30 AM (1h 30m)"; empty without a drag. */
  dragLabel: ComputedRef<string>;
  /** By the time log's id as text. */
  overrides: ReadonlyMap<string, DragOverride>;
  savingIds: ReadonlySet<string>;
  canDrag(timelog: Timelog): boolean;
  begin(timelog: Timelog, kind: DragKind, press: MouseEvent): void;
  /** Whenever the day's time logs were read again, with the time at which they were asked for. */
  settle(askedAt: number): void;
}

interface DroppedTimelog {
  id: ServiceId;
  kind: DragKind;
  before: DraggedTimes;
  after: DraggedTimes;
  account: AccountRecord | null;
}

interface Change {
  id: ServiceId;
  changes: TimelogChanges;
  /** The times that come of it. */
  times: DraggedTimes;
  account: AccountRecord | null;
  failure: string;
}

/** Moves and resizes logged time. */
export function useTimelogDrag(options: TimelogDragOptions): TimelogDrag {
  const { getDayStartTs, getAccount, onUpdated } = options;
  const { updateTimelog } = useTimeLogging();
  const toasts = useToasts();
  const gesture = useDragGesture();
  const overrides = createOverrides();
  const savingIds = reactive(new Set<string>());
  const lastSent = new Map<string, Promise<void>>();

  const canDrag = ({ id, isInvoiced, startTime, minutes }: Timelog): boolean =>
    !isInvoiced &&
    Number.isFinite(startTime) &&
    minutes > 0 &&
    getDayStartTs() !== null &&
    !savingIds.has(String(id));

  function begin(timelog: Timelog, kind: DragKind, press: MouseEvent): void {
    const dayStartTs = getDayStartTs();
    if (dayStartTs === null || !canDrag(timelog)) return;
    const { id, minutes, startTime: startTs, endTime: endTs } = timelog;
    const before = { startTs, endTs, minutes };
    const account = getAccount();
    gesture.begin(press, {
      id: String(id),
      kind,
      startTs,
      minutes,
      dayStartTs,
      onDropped: (after) => void save({ id, kind, before, after, account }),
    });
  }

  async function save({ id, kind, before, after, account }: DroppedTimelog): Promise<void> {
    const changes = dragChanges(kind, before, after);
    if (!Object.keys(changes).length) return;
    const failure = '[useTimelogDrag] save failed';
    if (!(await change({ id, changes, times: after, account, failure }))) return;
    toasts.success(successMessage(kind, after), {
      duration: UNDO_MS,
      action: {
        label: 'Undo',
        onClick: () =>
          void change({
            id,
            changes: undoChanges(kind, before),
            times: before,
            account,
            failure: '[useTimelogDrag] undo failed',
          }),
      },
    });
  }

  async function change({ id, changes, times, account, failure }: Change): Promise<boolean> {
    const key = String(id);
    const shown = overrides.show(key, times);
    savingIds.add(key);
    const sent = updateTimelog(id, changes, { account });
    // An "Undo" can be pressed while a later drag is being saved, and comes after it.
    lastSent.set(key, sent);
    const isLast = (): boolean => lastSent.get(key) === sent;
    const tellDay = (update: TimelogUpdate): void => {
      if (getAccount()?.uuid === account?.uuid) onUpdated(update);
    };
    try {
      await sent;
      if (isLast()) shown.keep();
      tellDay({ id, changes });
      return true;
    } catch (error) {
      console.error(failure, error);
      if (isLast()) shown.putBack();
      const isUncertain = isMaybeSaved(error);
      toasts.error(isUncertain ? unansweredChangeText : timelogSaveErrorText(error));
      if (isUncertain) tellDay({ id, changes, uncertain: true });
      else if (isTimelogGone(error)) tellDay({ id, deleted: true });
      return false;
    } finally {
      if (isLast()) {
        lastSent.delete(key);
        savingIds.delete(key);
      }
    }
  }

  return {
    drag: gesture.drag,
    dragLabel: computed(() => {
      const { value: shown } = gesture.drag;
      return shown ? rangeLabel(shown.startTs, shown.endTs) : '';
    }),
    overrides: overrides.overrides,
    savingIds,
    canDrag,
    begin,
    settle: overrides.settle,
  };
}
