import { onBeforeUnmount, readonly, ref } from 'vue';
import { trackPointerDrag } from './pointer-drag';

/** These take the press themselves. */
const CONTROLS = 'a, button, input, select, textarea, [contenteditable]';

/** An overlay that the user can move: the main process moves its view as the page reports. */
export function useOverlayDrag(name: 'find-bar' | 'downloads-overlay', threshold = 0) {
  const { send } = window.desktop.channels;
  const isDragging = ref(false);
  let letGo = () => {};

  function onPointerdown(press: PointerEvent): void {
    const { currentTarget, target, button, pointerId } = press;
    if (button !== 0 || (target instanceof Element && target.closest(CONTROLS))) return;
    press.preventDefault();
    letGo();
    letGo = trackPointerDrag(press, {
      threshold,
      start() {
        isDragging.value = true;
        send(`${name}-drag-start`);
      },
      move: (offset) => send(`${name}-drag-move`, offset),
      end() {
        isDragging.value = false;
        send(`${name}-drag-end`);
      },
    });
    try {
      // The pointer leaves the view before the view has followed.
      (currentTarget as Element).setPointerCapture(pointerId);
    } catch {
      // It was released already.
    }
  }

  onBeforeUnmount(() => letGo());

  return { isDragging: readonly(isDragging), onPointerdown };
}
