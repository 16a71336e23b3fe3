import type { WorkBlock } from '@common/time-assistant/records';
import { wantsLessMotion } from '@shared/page/less-motion';
import { onBeforeUnmount, shallowRef, watch, type ShallowRef } from 'vue';
import type { TimelineGeometry } from './useTimelineGeometry';

/** The layout settles meanwhile. */
const ATTEMPTS = 12;
const ATTEMPT_MS = 80;
const WORKING_HOUR = 8;
/** What people do to scroll by themselves. */
const HANDS = ['wheel', 'pointerdown', 'keydown'];

interface TimelineScrollInputs {
  geometry: TimelineGeometry;
  workBlocks: () => readonly Pick<WorkBlock, 'endTime'>[];
  selectedDate: () => string;
  isToday: () => boolean;
  loading: () => boolean;
}

export interface TimelineScroll {
  scroller: ShallowRef<HTMLElement | null>;
  /** What stands over the canvas while it scrolls. */
  heads: ShallowRef<HTMLElement | null>;
  /**
   * The first pixel of the canvas in view. Only what stays in view by itself may read it: it changes all
   * the time.
   */
  scrollTop: Readonly<ShallowRef<number>>;
  onScroll(): void;
  visibleHeight(): number;
  /** Where a day is first looked at, in pixels of the canvas. */
  homeTop(): number;
  scrollNowToCenter(): void;
  /** Brings a place of the canvas into the middle. */
  goTo(y: number): void;
}

export function useTimelineScroll(inputs: TimelineScrollInputs): TimelineScroll {
  const { geometry, workBlocks, selectedDate, isToday, loading } = inputs;
  const { dayBounds, firstActivityTs, tsToY, hourToY } = geometry;
  const scroller = shallowRef<HTMLElement | null>(null);
  const heads = shallowRef<HTMLElement | null>(null);
  const scrollTop = shallowRef(0);
  /** The day that stands where it should, or where the person has put it. */
  let settledDate: string | null = null;
  let attempt: ReturnType<typeof setTimeout> | undefined;

  const visibleHeight = (): number =>
    Math.max(0, (scroller.value?.clientHeight ?? 0) - (heads.value?.offsetHeight ?? 0));

  const nowTop = (): number => tsToY(Date.now()) - visibleHeight() / 2;

  function homeTop(): number {
    if (isToday()) return nowTop();
    const lastEnd = Math.max(0, ...workBlocks().map(({ endTime }) => endTime));
    if (lastEnd > 0) return tsToY(lastEnd) - visibleHeight() / 2;
    const first = firstActivityTs.value;
    return first === null ? hourToY(WORKING_HOUR) - 16 : tsToY(first) - visibleHeight() / 4;
  }

  function stop(): void {
    clearTimeout(attempt);
  }

  /** Scrolls there, and stays there while the layout settles. */
  function hold(top: () => number, left = ATTEMPTS): void {
    stop();
    if (scroller.value && dayBounds.value.dayStartTs !== null) {
      scroller.value.scrollTop = Math.max(0, top());
    }
    if (left > 1) attempt = setTimeout(() => hold(top, left - 1), ATTEMPT_MS);
  }

  function onHands(): void {
    stop();
    settledDate = selectedDate();
  }

  watch(scroller, (element, _before, onCleanup) => {
    if (!element) return;
    const listeners = new AbortController();
    const options = { passive: true, signal: listeners.signal };
    for (const name of HANDS) element.addEventListener(name, onHands, options);
    onCleanup(() => listeners.abort());
  });
  watch(
    [scroller, selectedDate, loading],
    () => {
      if (!scroller.value || settledDate === selectedDate()) return;
      hold(homeTop);
      // Its place follows from what is there.
      if (!loading()) settledDate = selectedDate();
    },
    { flush: 'post' },
  );
  onBeforeUnmount(stop);

  return {
    scroller,
    heads,
    scrollTop,
    onScroll() {
      scrollTop.value = scroller.value?.scrollTop ?? 0;
    },
    visibleHeight,
    homeTop,
    scrollNowToCenter: () => hold(nowTop),
    goTo(y) {
      if (!scroller.value || dayBounds.value.dayStartTs === null) return;
      stop();
      scroller.value.scrollTo({
        top: Math.max(0, y - visibleHeight() / 2),
        behavior: wantsLessMotion() ? 'auto' : 'smooth',
      });
    },
  };
}
