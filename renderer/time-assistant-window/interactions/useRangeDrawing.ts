import { onScopeDispose, shallowRef, type Ref, type ShallowRef } from 'vue';
import { MIN_MINUTES } from '../drag/constants';
import { isDrag, snapToGrid } from '../drag/drag-times';
import { claimPress, followPress } from '../drag/follow-press';
import { CANVAS_PAD_PX, type TimelineGeometry } from '../timeline/useTimelineGeometry';

export type DrawingColumn = 'calendar' | 'logged';

/** In milliseconds. */
export interface TimeSpan {
  startTs: number;
  endTs: number;
}

export interface DrawnSpan extends TimeSpan {
  column: DrawingColumn;
}

interface RangeDrawingInputs {
  geometry: TimelineGeometry;
  canvas: Readonly<Ref<HTMLElement | null>>;
  onDrawn: (column: DrawingColumn, span: TimeSpan) => void;
}

export interface RangeDrawing {
  /** What is being drawn now: `RangePreview.vue` shows it. */
  drawn: Readonly<ShallowRef<DrawnSpan | null>>;
  /** A press in the column; those on cards and handles start nothing. */
  begin(column: DrawingColumn, press: MouseEvent): void;
}

const LEAST_MS = MIN_MINUTES * 60_000;
/** Five minutes of the canvas. Who draws less has only clicked. */
const LEAST_TRAVEL_PX = 10;
const OTHERS = '[data-timeline-card], .resize-handle-col';

/** A time range that is drawn with the mouse on an empty place of the canvas. */
export function useRangeDrawing({ geometry, canvas, onDrawn }: RangeDrawingInputs): RangeDrawing {
  const drawn = shallowRef<DrawnSpan | null>(null);
  let letGo = (): void => {};

  function heightAt(clientY: number): number {
    const top = canvas.value?.getBoundingClientRect().top ?? 0;
    const lowest = geometry.canvasHeight - CANVAS_PAD_PX;
    return Math.min(Math.max(clientY - top, CANVAS_PAD_PX), lowest);
  }

  function spanBetween(one: number, other: number): TimeSpan | null {
    const end = geometry.yToTs(Math.max(one, other));
    const start = end === null ? null : geometry.yToTs(Math.min(one, other), end);
    if (start === null || end === null) return null;
    const startTs = snapToGrid(start);
    return { startTs, endTs: Math.max(snapToGrid(end), startTs + LEAST_MS) };
  }

  function begin(column: DrawingColumn, press: MouseEvent): void {
    const { button, metaKey, ctrlKey, shiftKey, target } = press;
    const isOnOther = target instanceof Element && target.closest(OTHERS);
    if (button !== 0 || metaKey || ctrlKey || shiftKey || isOnOther || !canvas.value) return;
    claimPress(press);
    letGo();
    const pressedAt = heightAt(press.clientY);
    let height = pressedAt;

    letGo = followPress(press, {
      move(clientY) {
        height = heightAt(clientY);
        const { value: shown } = drawn;
        if (!shown && !isDrag(height - pressedAt)) return;
        const span = spanBetween(pressedAt, height);
        if (!span || (shown?.startTs === span.startTs && shown.endTs === span.endTs)) return;
        drawn.value = { ...span, column };
      },
      release() {
        const { value: span } = drawn;
        drawn.value = null;
        if (span && Math.abs(height - pressedAt) >= LEAST_TRAVEL_PX) {
          onDrawn(column, { startTs: span.startTs, endTs: span.endTs });
        }
      },
      cancel() {
        drawn.value = null;
      },
    });
  }

  onScopeDispose(() => letGo());

  return { drawn, begin };
}
