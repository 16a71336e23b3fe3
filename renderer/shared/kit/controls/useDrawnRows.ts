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
/** So long they wait where all rows change at once: what is in view comes first. */
const BEYOND_DELAY_MS = 100;

/** Which rows of a long list are worth drawing: those in view and some beyond. */
export function useDrawnRows({ scroller, count, rowHeight, headerHeight }: RowsOptions) {
  const firstInView = ref(0);
  const fitting = ref(0);
  const beyond = ref(BEYOND);
  /** To ask the element itself makes it lay out what changed. */
  let scrolled = 0;
  let delay: ReturnType<typeof setTimeout> | undefined;

  function drawViewFirst(): void {
    beyond.value = 0;
    clearTimeout(delay);
    delay = setTimeout(() => (beyond.value = BEYOND), BEYOND_DELAY_MS);
  }

  function look(): void {
    const element = scroller.value;
    // An empty list may be small; the rows that come back would then be drawn in two goes.
    if (!element || count() === 0) return;
    scrolled = element.scrollTop;
    // In steps of two, so that every second row keeps its shade.
    const row = 2 * Math.floor(scrolled / rowHeight / 2);
    if (Math.abs(row - firstInView.value) > BEYOND) drawViewFirst();
    firstInView.value = row;
    fitting.value = Math.ceil(element.clientHeight / rowHeight) + 1;
  }

  const observer = new ResizeObserver(look);
  watch(scroller, (element) => {
    observer.disconnect();
    if (element) observer.observe(element);
  });
  onBeforeUnmount(() => {
    observer.disconnect();
    clearTimeout(delay);
  });
  // Its size may be another one than before it was empty.
  watch(() => count() === 0, look, { flush: 'post' });

  const first = computed(() =>
    Math.max(0, Math.min(firstInView.value, 2 * Math.floor(count() / 2)) - beyond.value),
  );
  const end = computed(() => Math.min(count(), firstInView.value + fitting.value + beyond.value));

  return {
    first,
    end,
    look,
    spaceAbove: computed(() => first.value * rowHeight),
    spaceBelow: computed(() => (count() - end.value) * rowHeight),

    /** Tells that the list holds other rows now. */
    noteNewRows(fresh: number): void {
      if (fresh > BEYOND) drawViewFirst();
    },

    toTop(): void {
      if (!scroller.value || scrolled === 0) return;
      scroller.value.scrollTop = 0;
      look();
    },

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
