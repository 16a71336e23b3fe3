import { stripHasMixedAccounts } from '@common/tabs/account-badges';
import type { StripTab } from '@common/tabs/records';
import { leadTabOf } from '@common/tabs/strip-order';
import { scrollToRevealTab, TAB_LAYOUT } from '@common/tabs/tab-layout';
import { wantsLessMotion } from '@shared/page/less-motion';
import {
  computed,
  nextTick,
  onBeforeUnmount,
  onMounted,
  ref,
  useTemplateRef,
  watch,
  type Ref,
} from 'vue';
import { layOutTabs, roomAfterClosing } from './tab-width';

/** By then a change of the tabs' widths has run its course. */
const SETTLED_MS = 200;
/** By then a smooth scroll has ended, or was stopped by a change of the tabs. */
const SCROLLED_MS = 300;

interface ShownTabs {
  tabs: Ref<StripTab[]>;
  activeTabId: Ref<string | null>;
}

/** How wide the tabs are, and where the strip is scrolled once they don't fit. */
export function useTabStripLayout({ tabs, activeTabId }: ShownTabs) {
  /** The list of all tabs, the part of it that the tabs beside the lead tab share, and their row. */
  const tabsWrapperRef = useTemplateRef<HTMLElement>('tabsWrapper');
  const tabsAreaRef = useTemplateRef<HTMLElement>('tabsArea');
  const tabsContainerRef = useTemplateRef<HTMLElement>('tabsContainer');

  const areaWidth = ref(0);
  /** Less than the area while the pointer is still where it closed a tab. */
  const heldRoom = ref<number | null>(null);
  const count = computed(() => tabs.value.length - (leadTabOf(tabs.value) ? 1 : 0));
  const hasMixedAccounts = computed(() => stripHasMixedAccounts(tabs.value));
  const layout = computed(() => {
    const row = { count: count.value, hasMixedAccounts: hasMixedAccounts.value };
    const whole = layOutTabs({ ...row, areaWidth: areaWidth.value });
    if (heldRoom.value === null || whole.isOverflowing) return whole;
    return layOutTabs({ ...row, areaWidth: Math.min(heldRoom.value, areaWidth.value) });
  });
  const isOverflowing = computed(() => layout.value.isOverflowing);

  /** Tabs follow the window's edge at once; their other changes of width are animated. */
  const isResizing = ref(false);

  const canScrollLeft = ref(false);
  const canScrollRight = ref(false);
  const timers = new Map<() => void, ReturnType<typeof setTimeout>>();

  function later(run: () => void, time: number): void {
    clearTimeout(timers.get(run));
    timers.set(run, setTimeout(run, time));
  }

  function measureScroll(): void {
    const container = tabsContainerRef.value;
    if (!container) return;
    const { scrollLeft, clientWidth, scrollWidth } = container;
    canScrollLeft.value = scrollLeft > 1;
    canScrollRight.value = scrollLeft + clientWidth < scrollWidth - 1;
  }

  function measureSoon(): void {
    void nextTick(measureScroll);
    requestAnimationFrame(measureScroll);
    later(measureScroll, SETTLED_MS);
  }

  function scrollBy(left: number, behavior: ScrollBehavior = 'smooth'): void {
    const isStill = wantsLessMotion();
    tabsContainerRef.value?.scrollBy({ left, behavior: isStill ? 'instant' : behavior });
  }

  function revealActiveTab(behavior: ScrollBehavior): void {
    const container = tabsContainerRef.value;
    // The lead tab stands outside and is always seen.
    const tab = container?.querySelector('[role=tab][aria-selected=true]');
    if (!container || !tab) return;
    const inset = isOverflowing.value ? TAB_LAYOUT.SCROLL_ARROW_WIDTH : 0;
    // The last tab takes the new-tab button along: whoever opens several finds it in its place.
    const end = tab.nextElementSibling?.matches('button') ? tab.nextElementSibling : tab;
    const box = {
      left: tab.getBoundingClientRect().left,
      right: end.getBoundingClientRect().right,
    };
    const left = scrollToRevealTab(box, container.getBoundingClientRect(), inset);
    if (left !== 0) scrollBy(left, behavior);
  }

  function settleScroll(): void {
    revealActiveTab('instant');
    measureScroll();
  }

  function scrollToActiveTab(): void {
    void nextTick(() => revealActiveTab('smooth'));
    later(settleScroll, SCROLLED_MS);
  }

  function handleWheel(event: WheelEvent): void {
    const container = tabsContainerRef.value;
    if (!container || !isOverflowing.value) return;
    event.preventDefault();
    container.scrollLeft += 2 * (event.deltaY || event.deltaX);
    measureScroll();
  }

  /** Called before a click takes the tab out of the list. */
  function holdWidths(tab: StripTab): void {
    const isLast = tabs.value.at(-1) === tab;
    heldRoom.value = roomAfterClosing(layout.value.tabWidth, count.value, isLast);
  }

  function releaseWidths(): void {
    heldRoom.value = null;
  }

  watch(isOverflowing, measureSoon);
  watch(activeTabId, () => isOverflowing.value && scrollToActiveTab());
  watch(count, (now, before) => {
    if (now > before) releaseWidths();
    measureSoon();
    // Whoever closes one tab after the other stays where they are.
    if (heldRoom.value === null) scrollToActiveTab();
  });

  function endResizing(): void {
    isResizing.value = false;
  }

  const resizes = new ResizeObserver(([entry]) => {
    if (!entry || entry.contentRect.width === areaWidth.value) return;
    areaWidth.value = entry.contentRect.width;
    isResizing.value = true;
    later(endResizing, SETTLED_MS);
    releaseWidths();
    measureScroll();
    if (isOverflowing.value) scrollToActiveTab();
  });
  onMounted(() => {
    const area = tabsAreaRef.value;
    if (!area) return;
    // At once: a width that comes later would make the first tabs move.
    areaWidth.value = area.clientWidth;
    resizes.observe(area);
    tabsContainerRef.value?.addEventListener('scroll', measureScroll, { passive: true });
  });
  onBeforeUnmount(() => {
    resizes.disconnect();
    timers.forEach((timer) => clearTimeout(timer));
  });

  return {
    tabsWrapperRef,
    tabsContainerRef,
    layout,
    tabWidthStyle: computed(() => `${layout.value.tabWidth}px`),
    hasMixedAccounts,
    isResizing,
    isOverflowing,
    canScrollLeft,
    canScrollRight,
    scrollStepLeft: () => scrollBy(-TAB_LAYOUT.SCROLL_STEP),
    scrollStepRight: () => scrollBy(TAB_LAYOUT.SCROLL_STEP),
    handleWheel,
    scrollToActiveTab,
    isHoldingWidths: computed(() => heldRoom.value !== null),
    holdWidths,
    releaseWidths,
  };
}
