import { computed, nextTick, onBeforeUnmount, ref, watch, type Ref } from 'vue';

interface RowsOptions {
  scroller: Readonly<Ref<HTMLElement | null>>;
  count: () => number;
  /** Pixels; all rows are equally high. */
  rowHeight: number;
  /** Of what sticks over the first rows. */
  headerHeight: number;
}

/** Rows beyond the view's ends, so that scrolling doesn't run into blanks. */
const BEYOND = 8;

/** Which rows of a long list are worth drawing: those in view and some beyond. */
export function useDrawnRows({ scroller, count, rowHeight, headerHeight }: RowsOptions) {
  const firstInView = ref(0);
  const fitting = ref(0);

  function look(): void {
    const element = scroller.value;
    // An empty list may be small; the rows that come back would then be drawn in two goes.
    if (!element || count() === 0) return;
    // In steps of two, so that every second row keeps its shade.
    firstInView.value = 2 * Math.floor(element.scrollTop / rowHeight / 2);
    fitting.value = Math.ceil(element.clientHeight / rowHeight) + 1;
  }

  const observer = new ResizeObserver(look);
  watch(scroller, (element) => {
    observer.disconnect();
    if (element) observer.observe(element);
  });
  onBeforeUnmount(() => observer.disconnect());
  // Its size may be another one than before it was empty.
  watch(() => count() === 0, look, { flush: 'post' });

  const first = computed(() =>
    Math.max(0, Math.min(firstInView.value, 2 * Math.floor(count() / 2)) - BEYOND),
  );
  const end = computed(() => Math.min(count(), firstInView.value + fitting.value + BEYOND));

  return {
    first,
    end,
    look,
    spaceAbove: computed(() => first.value * rowHeight),
    spaceBelow: computed(() => (count() - end.value) * rowHeight),

    /** The least scrolling that brings a row into view. */
    async show(row: number): Promise<void> {
      await nextTick();
      const element = scroller.value;
      if (!element || row < 0) return;
      const top = row * rowHeight;
      const lowest = top + rowHeight + headerHeight - element.clientHeight;
      element.scrollTop = Math.min(top, Math.max(lowest, element.scrollTop));
    },
  };
}
