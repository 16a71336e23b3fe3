import type { StripTab } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { TAB_LAYOUT } from '@common/tabs/tab-layout';
import { computed, ref, watch, type Ref } from 'vue';

/** So near to an end of a full strip the pointer scrolls it. */
const SCROLL_ZONE = 2 * TAB_LAYOUT.SCROLL_ARROW_WIDTH;
/** Pixels for each time that the browser says where the dragged tab is. */
const SCROLL_SPEED = 16;

interface Strip {
  tabs: Ref<StripTab[]>;
  reorderTabs(fromIndex: number, toIndex: number): void;
}

interface Surroundings {
  /** The tabs beside the lead tab, as they stand. */
  row: Ref<StripTab[]>;
  /** Holds the row and scrolls it. */
  container: Ref<HTMLElement | null>;
  tabWidth: () => number;
  isWindowDragging: Readonly<Ref<boolean>>;
}

/** Moves tabs along the strip by drag and drop. The lead tab keeps its place. */
export function useTabReorder({ tabs, reorderTabs }: Strip, around: Surroundings) {
  const { row, isWindowDragging } = around;
  const draggedId = ref<string | null>(null);
  /** The place in the list that the dragged tab would take. */
  const targetIndex = ref<number | null>(null);
  let press: PointerEvent | null = null;
  let pointer: PointerEvent | null = null;

  const canReorder = computed(() => tabs.value.filter((tab) => !isHomeTab(tab)).length > 1);
  const sourceIndex = () => tabs.value.findIndex(({ id }) => id === draggedId.value);

  /** Where the dragged tab would come to stand, in pixels from the start of the row. */
  const dropMarker = computed(() => {
    const target = targetIndex.value === null ? undefined : tabs.value[targetIndex.value];
    if (!target) return null;
    const isAfter = (targetIndex.value ?? 0) > sourceIndex();
    const step = around.tabWidth() + TAB_LAYOUT.TAB_GAP;
    return (row.value.indexOf(target) + (isAfter ? 1 : 0)) * step - TAB_LAYOUT.TAB_GAP / 2;
  });

  function clearDrag(): void {
    draggedId.value = null;
    targetIndex.value = null;
  }

  function notePress(event: PointerEvent): void {
    press = pointer = event;
  }

  /** The start of a drag only tells where the press was. */
  function notePointer(event: PointerEvent): void {
    pointer = event;
  }

  /** A drag that begins upwards or downwards moves the window; one on a button moves nothing. */
  function isAlongStrip(): boolean {
    if (!press || !pointer) return true;
    if (press.target instanceof Element && press.target.closest('button')) return false;
    const { screenX, screenY } = pointer;
    return Math.abs(screenX - press.screenX) >= Math.abs(screenY - press.screenY);
  }

  function onDragstart(event: DragEvent, tab: StripTab): void {
    const isRefused = !canReorder.value || isWindowDragging.value || !isAlongStrip();
    if (isRefused || !event.dataTransfer) {
      event.preventDefault();
      return;
    }
    draggedId.value = tab.id;
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData('text/plain', String(sourceIndex()));
  }

  /** The tab under the pointer, or the one at the end that the pointer has passed. */
  function tabAt(clientX: number): StripTab | undefined {
    const container = around.container.value;
    if (!container) return undefined;
    const start = container.getBoundingClientRect().left - container.scrollLeft;
    const padding = parseFloat(getComputedStyle(container).paddingLeft) || 0;
    const step = around.tabWidth() + TAB_LAYOUT.TAB_GAP;
    const place = Math.floor((clientX - start - padding) / step);
    return row.value[Math.min(Math.max(place, 0), row.value.length - 1)];
  }

  function scrollNearEnds(clientX: number): void {
    const container = around.container.value;
    if (!container) return;
    const { left, right } = container.getBoundingClientRect();
    if (clientX < left + SCROLL_ZONE) container.scrollLeft -= SCROLL_SPEED;
    else if (clientX > right - SCROLL_ZONE) container.scrollLeft += SCROLL_SPEED;
  }

  function onDragover(event: DragEvent): void {
    // Something from elsewhere, such as a file.
    if (draggedId.value === null || !event.dataTransfer) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'move';
    scrollNearEnds(event.clientX);
    const target = tabAt(event.clientX);
    const index = target ? tabs.value.indexOf(target) : -1;
    // The first place in the list stays taken.
    targetIndex.value = index > 0 && index !== sourceIndex() ? index : null;
  }

  function onDragleave({ currentTarget, relatedTarget }: DragEvent): void {
    const isInside =
      relatedTarget instanceof Node && (currentTarget as Node).contains(relatedTarget);
    if (!isInside) targetIndex.value = null;
  }

  function onDrop(event: DragEvent): void {
    if (draggedId.value === null) return;
    event.preventDefault();
    const [from, to] = [sourceIndex(), targetIndex.value];
    if (from >= 0 && to !== null) reorderTabs(from, to);
    clearDrag();
  }

  watch(
    () => tabs.value.length,
    (now, before) => now > before && clearDrag(),
  );

  return {
    canReorder,
    draggedId,
    dropMarker,
    notePress,
    notePointer,
    clearDrag,
    onDragstart,
    onDragover,
    onDragleave,
    onDrop,
  };
}
