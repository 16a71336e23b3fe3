import { nextTick, onBeforeUnmount, onMounted, ref, useId, useTemplateRef } from 'vue';
import { stepHighlight } from './step-highlight';

const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable || target.matches('input, textarea, select'));

/**
 * The rows of an open menu, whose element carries `ref="card"`: which one is highlighted, and the
 * keys that move there. `onKey` answers whether it took another key.
 */
export function useMenuRows(
  rows: () => readonly object[],
  onKey: (event: KeyboardEvent) => boolean,
) {
  const id = useId();
  const card = useTemplateRef<HTMLElement>('card');
  /** Position among the rows; -1 for none. */
  const highlighted = ref(-1);

  async function step(from: number, by: 1 | -1): Promise<void> {
    highlighted.value = stepHighlight(rows(), from, by);
    await nextTick();
    card.value?.querySelector('.highlighted')?.scrollIntoView({ block: 'nearest' });
  }

  function onKeydown(event: KeyboardEvent): void {
    const { key, target } = event;
    if (key !== 'Escape' && isTyping(target)) return;
    if (key === 'ArrowDown') void step(highlighted.value, 1);
    else if (key === 'ArrowUp') void step(highlighted.value, -1);
    else if (key === 'Home') void step(-1, 1);
    else if (key === 'End') void step(-1, -1);
    else if (!onKey(event)) return;
    event.preventDefault();
  }

  // On the window: the focus may be on the button that opened the menu.
  onMounted(() => window.addEventListener('keydown', onKeydown));
  onBeforeUnmount(() => window.removeEventListener('keydown', onKeydown));

  return { id, highlighted };
}
