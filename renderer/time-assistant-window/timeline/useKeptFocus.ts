import { tabbableIn } from '@shared/kit/dialogs/dialog-focus';
import { isModalOpen } from '@shared/kit/dialogs/layers';
import { onBeforeUnmount, watch, type Ref } from 'vue';

interface KeptFocusInputs {
  list: Readonly<Ref<HTMLElement | null>>;
  /** What takes cards away or moves them. */
  changes: () => unknown;
}

/** A key that is held or pressed twice is meant for the card that has gone, not for the next one. */
const REST_MS = 300;

interface FocusedControl {
  element: Element;
  cardId: string;
  /** Who comes next: the cards below it, then those above. */
  others: string[];
  /** As it is called on every card. */
  name: string;
}

const CARD = '[data-log-id], [data-timelog]';
const idOf = (card: HTMLElement): string => card.dataset.logId ?? card.dataset.timelog ?? '';
const cardsOf = (list: HTMLElement): HTMLElement[] => [...list.querySelectorAll<HTMLElement>(CARD)];
/** A time log's card is a control itself. */
const controlsOf = (card: HTMLElement): HTMLElement[] =>
  card.dataset.timelog === undefined ? tabbableIn(card) : [card];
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
    if (target instanceof Element && target.closest('[aria-modal="true"]')) return;
    const card = target instanceof Element ? target.closest<HTMLElement>(CARD) : null;
    if (!(target instanceof HTMLElement) || !card || !list.value?.contains(card)) {
      last = null;
      return;
    }
    const ids = cardsOf(list.value).map(idOf);
    const cardId = idOf(card);
    const place = ids.indexOf(cardId);
    last = {
      element: target,
      cardId,
      others: [...ids.slice(place + 1), ...ids.slice(0, place).reverse()],
      name: nameOf(target),
    };
  }

  /** Whoever clicks beside everything has left the list. Not so when its card goes away or opens a dialog. */
  function onFocusOut(): void {
    const left = last;
    setTimeout(() => {
      if (last !== left || !left?.element.isConnected || isModalOpen()) return;
      if (!left.element.matches(':focus')) last = null;
    });
  }

  let pressedAt = 0;
  const onKeydown = (): void => {
    pressedAt = performance.now();
  };

  function giveBack(): void {
    const rest = pressedAt + REST_MS - performance.now();
    if (rest > 0) return void setTimeout(giveBack, rest);
    if (!last || last.element.isConnected || document.activeElement !== document.body) return;
    const { value: box } = list;
    if (!box) return;
    const { cardId, others, name } = last;
    const cards = new Map(cardsOf(box).map((card) => [idOf(card), card]));
    const controls = [cardId, ...others].flatMap((id) => {
      const card = cards.get(id);
      return card ? controlsOf(card) : [];
    });
    // The next one that waits for the same, such as a project.
    const control = controls.find((one) => nameOf(one) === name) ?? controls[0];
    const { scrollTop } = box;
    control?.focus();
    // A card that has gone to another group takes nobody along.
    if (control && cards.get(cardId)?.contains(control)) box.scrollTop = scrollTop;
  }

  // A dialog that closes gives the focus back first.
  watch(changes, () => void setTimeout(giveBack), { flush: 'post' });
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  document.addEventListener('keydown', onKeydown, true);
  onBeforeUnmount(() => {
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
    document.removeEventListener('keydown', onKeydown, true);
  });
}
