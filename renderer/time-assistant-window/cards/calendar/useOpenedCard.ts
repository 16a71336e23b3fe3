import { computed, onScopeDispose, shallowRef } from 'vue';
import { DETAILS_DELAY_MS } from './details-delay';

/** A line of text with a little space around it. */
const LEAST_TEXT_HEIGHT = 16;
const OPENED_HEIGHT = 22;

/**
 * A card of a few minutes is colour alone. Where the pointer rests, and under the keyboard, it opens
 * over its neighbours and as wide as the column, so that it can be read and pressed as well.
 */
export function useOpenedCard(height: () => number, staysClosed = (): boolean => false) {
  const isPointedAt = shallowRef(false);
  const hasRested = shallowRef(false);
  const hasKeyboardFocus = shallowRef(false);
  const isLow = computed(() => height() < LEAST_TEXT_HEIGHT);
  const isOpened = computed(
    () => isLow.value && (hasRested.value || hasKeyboardFocus.value) && !staysClosed(),
  );
  let restTimer: ReturnType<typeof setTimeout> | undefined;

  function enter(): void {
    isPointedAt.value = true;
    // At once, a quick click on the card would land on what has just opened under it.
    if (isLow.value) restTimer = setTimeout(() => (hasRested.value = true), DETAILS_DELAY_MS);
  }

  function leave(): void {
    clearTimeout(restTimer);
    isPointedAt.value = false;
    hasRested.value = false;
  }

  onScopeDispose(() => clearTimeout(restTimer));

  return {
    isPointedAt,
    isActive: computed(() => isPointedAt.value || hasKeyboardFocus.value),
    /** Nothing of it can be read. */
    isClosed: computed(() => isLow.value && !isOpened.value),
    /** For the card's element. */
    openedStyle: computed(
      () =>
        isOpened.value && {
          left: 0,
          width: '100%',
          height: `${OPENED_HEIGHT}px`,
          zIndex: 2,
          background: 'var(--color-page)',
        },
    ),
    listeners: {
      mouseenter: enter,
      mouseleave: leave,
      /** A click focuses too, but the card is left with the pointer then. */
      focusin({ target }: FocusEvent) {
        hasKeyboardFocus.value = target instanceof Element && target.matches(':focus-visible');
      },
      /** From one control of the card to the next it stays open: what shows only then would be gone. */
      focusout({ currentTarget, relatedTarget }: FocusEvent) {
        const isInside =
          currentTarget instanceof Element &&
          relatedTarget instanceof Node &&
          currentTarget.contains(relatedTarget);
        if (!isInside) hasKeyboardFocus.value = false;
      },
    },
  };
}
