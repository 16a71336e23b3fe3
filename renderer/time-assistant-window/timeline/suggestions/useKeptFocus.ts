import { tabbableIn } from '@shared/kit/dialogs/dialog-focus';
import { onBeforeUnmount, watch, type Ref } from 'vue';

interface KeptFocusInputs {
  list: Readonly<Ref<HTMLElement | null>>;
  /** What takes cards away or moves them. */
  changes: () => unknown;
}

interface FocusedControl {
  element: Element;
  cardId: string;
  /** The cards below it, which come next. */
  below: string[];
  /** As it is called on every card. */
  name: string;
}

const CARD = '[data-log-id]';
const idOf = (card: Element): string => card.getAttribute('data-log-id') ?? '';
const nameOf = (control: Element): string =>
  control.getAttribute('aria-label') ?? control.textContent ?? '';

/**
 * Who works through the list by keyboard stays in it, though a card that is dealt with goes to another
 * group: the focus goes along, or on to the next card.
 */
export function useKeptFocus({ list, changes }: KeptFocusInputs): void {
  let last: FocusedControl | null = null;

  function onFocusIn({ target }: FocusEvent): void {
    // It gives the focus back by itself, as long as what it was opened from is still there.
    if (target instanceof Element && target.closest('[role="dialog"]')) return;
    const card = target instanceof Element ? target.closest<HTMLElement>(CARD) : null;
    if (!(target instanceof HTMLElement) || !card || !list.value?.contains(card)) {
      last = null;
      return;
    }
    const ids = [...list.value.querySelectorAll(CARD)].map(idOf);
    const cardId = idOf(card);
    last = {
      element: target,
      cardId,
      below: ids.slice(ids.indexOf(cardId) + 1),
      name: nameOf(target),
    };
  }

  /** Whoever clicks beside everything has left the list. A card that goes away hasn't been left. */
  function onFocusOut(): void {
    const left = last;
    setTimeout(() => {
      if (last === left && left?.element.isConnected && !left.element.matches(':focus'))
        last = null;
    });
  }

  function giveBack(): void {
    if (!last || last.element.isConnected || document.activeElement !== document.body) return;
    const { cardId, below, name } = last;
    for (const id of [cardId, ...below]) {
      const card = list.value?.querySelector<HTMLElement>(`[data-log-id="${CSS.escape(id)}"]`);
      const controls = card ? tabbableIn(card) : [];
      const control = controls.find((one) => nameOf(one) === name) ?? controls[0];
      if (!control) continue;
      control.focus({ preventScroll: id === cardId });
      return;
    }
  }

  // A dialog that closes gives the focus back first.
  watch(changes, () => void setTimeout(giveBack), { flush: 'post' });
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  onBeforeUnmount(() => {
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
  });
}
