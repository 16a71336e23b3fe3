import { computed } from 'vue';
import { moveFocusAlong } from './arrow-keys';

/**
 * The keyboard of a row of tabs: the Tab key reaches the selected one, the arrows its neighbours,
 * and Enter or Space selects.
 */
export function useTabList(values: () => readonly unknown[], selected: () => unknown) {
  const entry = computed(() => (values().includes(selected()) ? selected() : values()[0]));

  function moveFocus(event: KeyboardEvent): void {
    const { currentTarget } = event;
    if (!(currentTarget instanceof HTMLElement)) return;
    moveFocusAlong('horizontal', event, [
      ...currentTarget.querySelectorAll<HTMLElement>('[role="tab"]'),
    ]);
  }

  return { tabIndexOf: (value: unknown) => (value === entry.value ? 0 : -1), moveFocus };
}
