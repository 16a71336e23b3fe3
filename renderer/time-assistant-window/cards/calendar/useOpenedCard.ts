import { computed, shallowRef } from 'vue';

/** A line of text with a little space around it. */
const LEAST_TEXT_HEIGHT = 16;
const OPENED_HEIGHT = 22;

/**
 * A card of a few minutes is colour alone. Under the pointer and the keyboard it opens, over its
 * neighbours, so that it can be read and pressed as well.
 */
export function useOpenedCard(height: () => number, staysClosed = (): boolean => false) {
  const isPointedAt = shallowRef(false);
  const hasKeyboardFocus = shallowRef(false);
  const isActive = computed(() => isPointedAt.value || hasKeyboardFocus.value);
  const isLow = computed(() => height() < LEAST_TEXT_HEIGHT);
  const isOpened = computed(() => isLow.value && isActive.value && !staysClosed());

  return {
    isPointedAt,
    isActive,
    /** Nothing of it can be read. */
    isClosed: computed(() => isLow.value && !isOpened.value),
    /** For the card's element. */
    openedStyle: computed(
      () =>
        isOpened.value && {
          height: `${OPENED_HEIGHT}px`,
          zIndex: 2,
          background: 'var(--color-page)',
        },
    ),
    listeners: {
      mouseenter: () => (isPointedAt.value = true),
      mouseleave: () => (isPointedAt.value = false),
      /** A click focuses too, but the card is left with the pointer then. */
      focusin({ target }: FocusEvent) {
        hasKeyboardFocus.value = target instanceof Element && target.matches(':focus-visible');
      },
      focusout: () => (hasKeyboardFocus.value = false),
    },
  };
}
