import { returnFocus } from '@shared/kit/dialogs/dialog-focus';
import { nextTick, watch, type Ref } from 'vue';

/**
 * Fields that are `inert` while a form is sent lose the focus. This gives it back when the form stays
 * open, so that people go on where they were.
 */
export function useRestingFields(fields: Readonly<Ref<HTMLElement | null>>, isBusy: () => boolean) {
  let focusedBefore: Element | null = null;
  watch(
    isBusy,
    async (busy) => {
      const { activeElement } = document;
      if (busy) focusedBefore = fields.value?.contains(activeElement) ? activeElement : null;
      await nextTick();
      if (!busy) returnFocus(focusedBefore);
    },
    { flush: 'sync' },
  );
}
