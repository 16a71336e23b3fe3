import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { trackPointerDrag } from '@shared/overlay/pointer-drag';
import { onBeforeUnmount, readonly, ref } from 'vue';

/** Less is the tremble of a click. */
const THRESHOLD = 5;

interface DragOptions {
  /** "vertical" leaves movements along the strip to the reordering of its tabs. */
  axis?: 'any' | 'vertical';
  onEngaged?: () => void;
}

/** Moves the frameless window by what lies on its title bar without being a part of it. */
export function useWindowDrag() {
  const { send } = tabWindowBridge(window).channels;
  const isWindowDragging = ref(false);
  let letGo = () => {};

  function trackPointer(press: PointerEvent, { axis = 'any', onEngaged }: DragOptions = {}): void {
    const { button, target } = press;
    if (button !== 0 || (target instanceof Element && target.closest('button'))) return;
    letGo();
    letGo = trackPointerDrag(press, {
      threshold: THRESHOLD,
      accepts: ({ dx, dy }) => axis === 'any' || Math.abs(dy) > Math.abs(dx),
      start() {
        isWindowDragging.value = true;
        send('window-drag-start');
        onEngaged?.();
      },
      move: (offset) => send('window-drag-move', offset),
      end(wasDrag) {
        if (!wasDrag) return;
        send('window-drag-end');
        // The release also makes a click, which must not switch tabs.
        setTimeout(() => (isWindowDragging.value = false));
      },
    });
  }

  onBeforeUnmount(() => letGo());

  return { trackPointer, isWindowDragging: readonly(isWindowDragging) };
}
