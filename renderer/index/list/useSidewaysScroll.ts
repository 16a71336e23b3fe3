import { onBeforeUnmount, ref, watch, type Ref } from 'vue';

/** On which sides more of a wide content is out of view. */
export function useSidewaysScroll(
  scroller: Readonly<Ref<HTMLElement | null>>,
  content: Readonly<Ref<HTMLElement | null>>,
) {
  const hidesLeft = ref(false);
  const hidesRight = ref(false);

  function look(): void {
    const { scrollLeft = 0, scrollWidth = 0, clientWidth = 0 } = scroller.value ?? {};
    hidesLeft.value = scrollLeft > 0;
    hidesRight.value = scrollLeft + clientWidth < scrollWidth - 1;
  }

  const observer = new ResizeObserver(look);
  watch([scroller, content], (elements) => {
    observer.disconnect();
    for (const element of elements) if (element) observer.observe(element);
  });
  onBeforeUnmount(() => observer.disconnect());

  return { hidesLeft, hidesRight, lookSideways: look };
}
