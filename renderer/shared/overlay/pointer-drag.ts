import type { DragOffset } from '@common/bridge/overlays';

interface PointerDrag {
  /** Pixels that the pointer moves before the press becomes a drag; by default it is one at once. */
  threshold?: number;
  /** Whether a press that has moved that far becomes a drag; false lets go of it. */
  accepts?: (offset: DragOffset) => boolean;
  start: () => void;
  /** At most once an animation frame, with the latest offset from where the press began. */
  move: (offset: DragOffset) => void;
  /** The press is over, whether it had become a drag or not. */
  end: (wasDrag: boolean) => void;
}

/**
 * Follows a press of the pointer that moves its own window or view, hence in pixels of the screen.
 * Gives the function that lets go of the press without a word.
 */
export function trackPointerDrag(press: PointerEvent, drag: PointerDrag): () => void {
  const { pointerId, screenX, screenY } = press;
  const { threshold = 0 } = drag;
  let isDrag = false;
  let unsent: DragOffset | null = null;
  let frame = 0;

  function begin(): void {
    isDrag = true;
    drag.start();
  }

  function sendMove(): void {
    cancelAnimationFrame(frame);
    frame = 0;
    if (unsent) drag.move(unsent);
    unsent = null;
  }

  function onMove(event: PointerEvent): void {
    if (event.pointerId !== pointerId) return;
    const offset = { dx: event.screenX - screenX, dy: event.screenY - screenY };
    if (!isDrag) {
      if (Math.hypot(offset.dx, offset.dy) < threshold) return;
      if (drag.accepts?.(offset) === false) return letGo();
      begin();
    }
    unsent = offset;
    frame ||= requestAnimationFrame(sendMove);
  }

  function onEnd(event: PointerEvent): void {
    if (event.pointerId !== pointerId) return;
    sendMove();
    letGo();
    drag.end(isDrag);
  }

  const listeners = {
    pointermove: onMove,
    pointerup: onEnd,
    pointercancel: onEnd,
    lostpointercapture: onEnd,
  } as const;
  const names = Object.keys(listeners) as (keyof typeof listeners)[];

  function letGo(): void {
    cancelAnimationFrame(frame);
    for (const name of names) window.removeEventListener(name, listeners[name], true);
  }

  for (const name of names) window.addEventListener(name, listeners[name], true);
  if (threshold === 0) begin();
  return letGo;
}
