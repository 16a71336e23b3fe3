import { onBeforeUnmount, onMounted } from 'vue';

/** Too short to have read what has just appeared. */
export const UNREAD_MS = 500;

const ANSWERS = ['Enter', ' ', 'Escape'];

/**
 * Something has appeared under the pointer: the second press of a double click was meant for what lay there
 * before. These aren't Vue's listeners: after one of its own on the way down, Vue takes a button that was
 * drawn in the same millisecond for one that the click didn't mean.
 */
export function dropSecondPresses(layer: HTMLElement | null, shownAt: number): void {
  listenToPresses(layer, ({ detail }) => detail < 2 || performance.now() - shownAt >= UNREAD_MS);
}

const isPress = ({ key }: KeyboardEvent): boolean => key === 'Enter' || key === ' ';

/**
 * The button that opened a dialog has the keyboard again when that closes: a second Enter, after the one that
 * sent the dialog, would open the next, and so would those that follow. After Escape or a click, people mean
 * the button.
 */
export function dropSecondKey(button: Element | null, closed: AbortSignal): void {
  if (!(button instanceof HTMLElement) || !button.matches('button, a, [role="button"]')) return;
  let isSentByKey = false;
  const whileOpen = { capture: true, signal: closed };
  window.addEventListener('keydown', (event) => (isSentByKey = isPress(event)), whileOpen);
  window.addEventListener('mousedown', () => (isSentByKey = false), whileOpen);
  closed.addEventListener('abort', () => {
    if (!isSentByKey) return;
    const end = (): void => button.removeEventListener('keydown', judge, true);
    let limit = window.setTimeout(end, UNREAD_MS);
    const judge = (event: KeyboardEvent): void => {
      if (!isPress(event)) return;
      drop(event);
      window.clearTimeout(limit);
      limit = window.setTimeout(end, UNREAD_MS);
    };
    button.addEventListener('keydown', judge, true);
  });
}

/**
 * For a card that asks something: whoever still types or clicks when it appears hasn't read it, and doesn't
 * mean its buttons. It takes answers after a moment without a typed letter, Escape from the beginning, and a
 * held key never. To be called before the card's own listeners are set; `begin` when the card is drawn.
 */
export function useUnreadCard(): { begin(card: HTMLElement | null): void; end(): void } {
  let card: HTMLElement | null = null;
  let isRead = false;
  let timer: number | undefined;
  let isPressEarly = false;

  function mark(read: boolean): void {
    isRead = read;
    card?.toggleAttribute('data-takes-answers', read);
    // Its buttons don't answer to the pointer, so that they don't look as if they did.
    card?.toggleAttribute('data-unread', !read);
  }

  function startReading(): void {
    mark(false);
    window.clearTimeout(timer);
    timer = window.setTimeout(mark, UNREAD_MS, true);
  }

  function judgeKey(event: KeyboardEvent): void {
    if (!card) return;
    const { key, repeat } = event;
    const isStray = ANSWERS.includes(key) && (repeat || (key !== 'Escape' && !isRead));
    // Not a space: who presses it again and again means the card, and a text goes on with letters.
    if (key.length === 1 && key !== ' ') startReading();
    if (isStray) drop(event);
  }

  /** A press counts as early with its click. One without a pointer comes from a key, which was judged. */
  function mayPress({ type, detail }: MouseEvent): boolean {
    if (type === 'mousedown') isPressEarly = false;
    isPressEarly ||= !isRead;
    return !isPressEarly || detail === 0;
  }

  function end(): void {
    window.clearTimeout(timer);
    card = null;
  }

  onMounted(() => window.addEventListener('keydown', judgeKey, true));
  onBeforeUnmount(() => {
    window.removeEventListener('keydown', judgeKey, true);
    end();
  });

  return {
    begin(drawn) {
      if (drawn !== card) listenToPresses(drawn, mayPress);
      card = drawn;
      window.clearTimeout(timer);
      mark(false);
      // Nobody reads what isn't drawn yet: a hidden window draws no frames, and a busy computer late ones.
      requestAnimationFrame(() => card === drawn && startReading());
    },
    end,
  };
}

function listenToPresses(layer: HTMLElement | null, isMeant: (event: MouseEvent) => boolean): void {
  const judge = (event: MouseEvent): void => {
    if (!isMeant(event)) drop(event);
  };
  layer?.addEventListener('mousedown', judge, true);
  layer?.addEventListener('click', judge, true);
}

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
