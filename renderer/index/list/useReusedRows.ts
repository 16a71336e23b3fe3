import { ref, watch, type Ref } from 'vue';
import type { DrawnRow } from './drawn-rows';

/** Whose row this is in. */
export function timerIdAt(target: EventTarget | null): string | undefined {
  const row = target instanceof Element ? target.closest<HTMLElement>('.timer-row') : null;
  return row?.dataset.timer;
}

/**
 * Keeps pointer and keyboard right while a row's element may come to show another timer: what was
 * begun on one timer never reaches the next.
 */
export function useReusedRows(
  rows: Readonly<Ref<readonly DrawnRow[]>>,
  body: Readonly<Ref<HTMLElement | null>>,
) {
  /** The key of the row under the pointer, which stays there when its timer changes. */
  const hovered = ref<number>();
  let pressed: string | undefined;
  let focused: string | undefined;

  watch(
    rows,
    () => {
      const { activeElement } = document;
      const id = timerIdAt(activeElement);
      if (id !== undefined && id !== focused && activeElement instanceof HTMLElement) {
        activeElement.blur();
      }
    },
    { flush: 'post' },
  );

  /** For single and double clicks. Those of the keyboard have no press before them. */
  function beforeClick(event: MouseEvent): void {
    if (event.detail > 0 && timerIdAt(event.target) !== pressed) event.stopPropagation();
  }
  // Were it Vue's, the buttons would get no click while the clock is set back: of two listeners to an
  // event, Vue takes the second for one that came after it.
  watch(body, (element) => {
    for (const type of ['click', 'dblclick'] as const) {
      element?.addEventListener(type, beforeClick, true);
    }
  });

  return {
    hovered,

    onMouseover({ target }: MouseEvent): void {
      const id = timerIdAt(target);
      hovered.value = rows.value.find(({ timer }) => timer._id === id)?.key;
    },
    onFocusin({ target }: FocusEvent): void {
      focused = timerIdAt(target);
    },
    /** A second quick press belongs to the first. */
    onMousedown({ target, detail }: MouseEvent): void {
      if (detail < 2) pressed = timerIdAt(target);
    },
  };
}
