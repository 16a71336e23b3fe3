import { watch, type Ref } from 'vue';
import { returnFocus } from './dialog-focus';

/**
 * Fields that are `inert` while a form is sent lose the focus. This gives it back when the form stays.
 * The button doesn't get it back: a second Enter would send it again.
 */
export function useRestingFields(
  fields: Readonly<Ref<HTMLElement | null>>,
  isBusy: () => boolean,
): { refocus: () => void } {
  let focusedBefore: Element | null = null;
  const refocus = (): void => returnFocus(focusedBefore);

  watch(
    isBusy,
    (busy) => {
      const { activeElement } = document;
      if (busy) focusedBefore = fields.value?.contains(activeElement) ? activeElement : null;
    },
    { flush: 'sync' },
  );
  // Fields that are still inert would refuse it.
  watch(isBusy, (busy) => busy || refocus(), { flush: 'post' });

  return { refocus };
}
