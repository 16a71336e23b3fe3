import { computed, onBeforeUnmount, shallowRef, watch, type ComputedRef } from 'vue';

/**
 * A day can have some hundred cards, of which a screen shows a few. Those are drawn at once, the others
 * right after them, some a frame. In the end all are there: to be found, focused and read aloud.
 */

/** About as high as a window; to ask for its height makes it lay out the page. */
const VIEW_PX = 1000;

interface Steps {
  /** Of everything, in any unit; 0 while there is nothing to draw. */
  total: () => number;
  first: number;
  perFrame: number;
}

/** How much of it is drawn by now. */
function useGrowingShare({ total, first, perFrame }: Steps): ComputedRef<number> {
  const share = shallowRef(first);
  let frame = 0;

  function grow(): void {
    share.value += perFrame;
    if (share.value < total()) frame = requestAnimationFrame(grow);
    else share.value = Infinity;
  }

  // Before anything is drawn, so that not even the first picture has too much.
  watch(
    () => total() > 0,
    (hasAny) => {
      cancelAnimationFrame(frame);
      share.value = first;
      if (hasAny) frame = requestAnimationFrame(() => (frame = requestAnimationFrame(grow)));
    },
    { immediate: true, flush: 'sync' },
  );
  onBeforeUnmount(() => cancelAnimationFrame(frame));

  return computed(() => share.value);
}

/** The cards of a list from its top. */
export function useDrawnFromTop(
  total: () => number,
  { first = 6, perFrame = 5 }: Partial<Omit<Steps, 'total'>> = {},
): ComputedRef<number> {
  return useGrowingShare({ total, first, perFrame });
}

/** The cards of the canvas from the middle of the view. */
export function useDrawnFromMiddle<Card extends { top: number; height: number }>(
  cards: () => readonly Card[],
  { middle, canvasHeight }: { middle: () => number; canvasHeight: number },
): ComputedRef<readonly Card[]> {
  const reach = useGrowingShare({
    total: () => (cards().length ? canvasHeight : 0),
    first: VIEW_PX / 2,
    perFrame: 160,
  });
  return computed(() => {
    if (reach.value === Infinity) return cards();
    const [from, to] = [middle() - reach.value, middle() + reach.value];
    return cards().filter(({ top, height }) => top < to && top + height > from);
  });
}
