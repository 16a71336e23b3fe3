import { watch, type Ref } from 'vue';

/** Who moves the pointer is about to click. One that rests may only happen to lie there. */
const AIM_MS = 1000;

interface PointedAt {
  card: Element;
  group: Element | null;
  top: number;
}

const groupOf = (card: Element): Element | null => card.closest('section');
const topOf = (card: Element): number => card.getBoundingClientRect().top;

/**
 * The card that somebody goes for stays under the pointer when others come or go above it: meetings arrive
 * late, and the click is meant for what the person saw. Answers what is to hear of the pointer's moves.
 */
export function useSteadyCard(
  scroller: Readonly<Ref<HTMLElement | null>>,
  changes: () => unknown,
): () => void {
  let movedAt = -Infinity;
  let pointedAt: PointedAt | null = null;

  watch(changes, () => {
    const isAiming = performance.now() - movedAt < AIM_MS;
    const card = isAiming && scroller.value?.querySelector('[data-log-id]:hover');
    pointedAt = card ? { card, group: groupOf(card), top: topOf(card) } : null;
  });
  watch(
    changes,
    () => {
      const { value: list } = scroller;
      if (!list || !pointedAt?.card.isConnected) return;
      const { card, group, top } = pointedAt;
      // One that was dealt with makes room for the next.
      if (groupOf(card) === group) list.scrollTop += topOf(card) - top;
    },
    { flush: 'post' },
  );

  return () => {
    movedAt = performance.now();
  };
}
