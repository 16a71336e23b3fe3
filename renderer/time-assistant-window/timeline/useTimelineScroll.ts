import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { wantsLessMotion } from '@shared/page/less-motion';
import { onBeforeUnmount, shallowRef, watch, type ShallowRef } from 'vue';
import { heldLoggedWidth, HOURS_PX } from './canvas/useTimelineColumns';
import { CANVAS_PAD_PX, type TimelineGeometry } from './useTimelineGeometry';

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
  /** Where the column of work blocks begins, and how wide it is. */
  appsColumn: () => { left: number; width: number };
}

interface ScrolledElements {
  scroller: HTMLElement | null;
  /** What stands over the canvas while it scrolls. */
  heads: HTMLElement | null;
  canvas: HTMLElement | null;
}

export interface TimelineScroll {
  attach(elements: ScrolledElements): void;
  canvas: Readonly<ShallowRef<HTMLElement | null>>;
  /**
   * The first pixel of the canvas in view. Only what stays in view by itself may read it: it changes all
   * the time.
   */
  scrollTop: Readonly<ShallowRef<number>>;
  onScroll(): void;
  visibleHeight(): number;
  /** Where a day is first looked at, in pixels of the canvas. */
  homeY(): number;
  scrollNowToCenter(): void;
  /** Brings a place of the canvas into the middle. */
  goTo(y: number): void;
}

export function useTimelineScroll(inputs: TimelineScrollInputs): TimelineScroll {
  const { geometry, workBlocks, selectedDate, isToday, loading } = inputs;
  const { dayBounds, firstActivityTs, tsToY, hourToY } = geometry;
  const scroller = shallowRef<HTMLElement | null>(null);
  const canvas = shallowRef<HTMLElement | null>(null);
  let heads: HTMLElement | null = null;
  const scrollTop = shallowRef(0);
  /** The day that stands where it should, or where the person has put it. */
  let settledDate: string | null = null;
  /** How far the canvas was scrolled sideways here. */
  let madeRoom = 0;
  let attempt: ReturnType<typeof setTimeout> | undefined;

  const visibleHeight = (): number =>
    Math.max(0, (scroller.value?.clientHeight ?? 0) - (heads?.offsetHeight ?? 0));

  /** What a day is first looked at for, and how far down in the view it stands. */
  function home(): { y: number; share: number } {
    if (isToday()) return { y: tsToY(Date.now()), share: 1 / 2 };
    const lastEnd = Math.max(0, ...workBlocks().map(({ endTime }) => endTime));
    if (lastEnd > 0) return { y: tsToY(lastEnd), share: 1 / 2 };
    const first = firstActivityTs.value;
    if (first !== null) return { y: tsToY(first), share: 1 / 4 };
    return { y: hourToY(WORKING_HOUR) - CANVAS_PAD_PX, share: 0 };
  }

  function topOf({ y, share }: ReturnType<typeof home>): number {
    return y - share * visibleHeight();
  }

  /** In a small window the activity strip would leave no room for what was done. */
  function makeRoomForApps(element: HTMLElement): void {
    // Somebody has scrolled sideways.
    if (element.scrollLeft !== madeRoom) return;
    const { left, width } = inputs.appsColumn();
    const room = element.clientWidth - heldLoggedWidth(element.clientWidth) - left;
    element.scrollLeft = room < width / 2 ? left - HOURS_PX : 0;
    madeRoom = element.scrollLeft;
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
    // It begins at its top left corner.
    settledDate = null;
    madeRoom = 0;
    const listeners = new AbortController();
    const options = { passive: true, signal: listeners.signal };
    for (const name of HANDS) element.addEventListener(name, onHands, options);
    onCleanup(() => listeners.abort());
  });
  watch(
    [scroller, selectedDate, loading],
    () => {
      if (!scroller.value || settledDate === selectedDate()) return;
      hold(() => topOf(home()));
      makeRoomForApps(scroller.value);
      // Its place follows from what is there.
      if (!loading()) settledDate = selectedDate();
    },
    { flush: 'post' },
  );
  onBeforeUnmount(stop);

  return {
    attach(elements) {
      ({ heads } = elements);
      scroller.value = elements.scroller;
      canvas.value = elements.canvas;
    },
    canvas,
    scrollTop,
    onScroll() {
      scrollTop.value = scroller.value?.scrollTop ?? 0;
    },
    visibleHeight,
    homeY: () => home().y,
    scrollNowToCenter: () => hold(() => topOf({ y: tsToY(Date.now()), share: 1 / 2 })),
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
