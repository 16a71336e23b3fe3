import { onScopeDispose, shallowRef, type ShallowRef } from 'vue';
import { computeDrag, isDrag, type DraggedTimes } from './drag-times';
import { claimPress, followPress, swallowClick } from './follow-press';
import { liftCard } from './lift-card';
import type { DragKind, DragState } from './records';

interface DragSubject {
  id: string;
  kind: DragKind;
  startTs: number;
  minutes: number;
  dayStartTs: number;
  /** Once, at the end of a real drag. */
  onDropped: (times: DraggedTimes) => void;
}

interface DragGesture {
  /** Written at most once a frame, and only when the times change. */
  drag: Readonly<ShallowRef<DragState | null>>;
  begin(press: MouseEvent, subject: DragSubject): void;
  /** Puts back what is being dragged. */
  cancel(): void;
}

/** The mouse on the cards of the canvas: from the press to the times at the release. */
export function useDragGesture(): DragGesture {
  const drag = shallowRef<DragState | null>(null);
  let letGo: (() => void) | null = null;
  let putDown: (() => void) | null = null;

  function end(): void {
    letGo?.();
    letGo = null;
    drag.value = null;
    putDown?.();
    putDown = null;
  }

  function begin(press: MouseEvent, subject: DragSubject): void {
    const { button, metaKey, ctrlKey, shiftKey, target, clientY: pressY } = press;
    if (button !== 0 || metaKey || ctrlKey || shiftKey) return;
    claimPress(press);
    end();
    const { id, kind, onDropped } = subject;
    const card = target instanceof Element ? target.closest('[data-timeline-card]') : null;
    const columnTop = (): number => card?.parentElement?.getBoundingClientRect().top ?? 0;
    const topBefore = columnTop();
    let hasMoved = false;

    function move(clientY: number): void {
      hasMoved ||= isDrag(clientY - pressY);
      if (!hasMoved) return;
      putDown ??= liftCard(card, kind === 'move' ? 'grabbing' : 'ns-resize');
      const deltaPx = clientY - pressY - (columnTop() - topBefore);
      const times = computeDrag({ ...subject, deltaPx });
      const { value: shown } = drag;
      if (shown?.startTs === times.startTs && shown.endTs === times.endTs) return;
      drag.value = { id, kind, ...times };
    }

    letGo = followPress(press, {
      move,
      release() {
        const { value: dropped } = drag;
        end();
        if (!dropped) return;
        swallowClick();
        onDropped(dropped);
      },
      cancel(isHeld) {
        end();
        if (hasMoved && isHeld)
          window.addEventListener('mouseup', swallowClick, { once: true, capture: true });
      },
    });
  }

  onScopeDispose(end);

  return { drag, begin, cancel: end };
}
