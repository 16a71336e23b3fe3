import { computed, ref } from 'vue';

const CONTROLS = 'button, a, input, textarea, select';

/** Moves a dialog's box by its header. The box is centred until it is dragged for the first time. */
export function useDialogDrag(box: () => HTMLElement | null) {
  const isDragging = ref(false);
  const position = ref<{ left: number; top: number }>();
  let drag: AbortController | undefined;

  /** Keeps the box inside the window; one that is larger sticks to the left or top edge. */
  function moveTo(left: number, top: number): void {
    const { width = 0, height = 0 } = box()?.getBoundingClientRect() ?? {};
    const within = (value: number, space: number) =>
      Math.min(Math.max(0, value), Math.max(0, space));
    position.value = {
      left: within(left, window.innerWidth - width),
      top: within(top, window.innerHeight - height),
    };
  }

  function startDrag(press: MouseEvent): void {
    const rectangle = box()?.getBoundingClientRect();
    const onControl = press.target instanceof Element && press.target.closest(CONTROLS);
    if (!rectangle || onControl || press.button !== 0) return;
    press.preventDefault();
    const { left, top } = rectangle;
    position.value = { left, top };
    isDragging.value = true;

    drag?.abort();
    drag = new AbortController();
    const { signal } = drag;
    window.addEventListener(
      'mousemove',
      (move) => moveTo(left + move.clientX - press.clientX, top + move.clientY - press.clientY),
      { signal },
    );
    window.addEventListener('mouseup', endDrag, { signal });
  }

  function endDrag(): void {
    drag?.abort();
    isDragging.value = false;
  }

  function keepInWindow(): void {
    if (position.value) moveTo(position.value.left, position.value.top);
  }

  /** The next opening is centred again. */
  function reset(): void {
    endDrag();
    position.value = undefined;
  }

  const placement = computed(() =>
    position.value
      ? { left: `${position.value.left}px`, top: `${position.value.top}px` }
      : { left: '50%', top: '50%', transform: 'translate(-50%, -50%)' },
  );

  return { isDragging, placement, startDrag, keepInWindow, reset };
}
