import { pickerLayerOf } from '@shared/kit/dialogs/layers';
import { onBeforeUnmount, readonly, ref, watch, type Ref } from 'vue';

/** Milliseconds; longer than between two presses of a held arrow key. */
const REST = 50;

/**
 * The row that somebody works in: the one that the focus entered last, until it goes elsewhere. The
 * pickers that open from a row belong to it.
 */
export function useActiveRow(elementOf: (key: string) => Element | undefined): {
  activeKey: Ref<string>;
  expandedKey: Readonly<Ref<string>>;
} {
  const activeKey = ref('');
  /**
   * Follows the active row once the keyboard rests there, so that the caret never waits for the fields.
   * While a mouse button is down it stays: rows that change their height then would move away from
   * under the pointer, and the click would meet something else.
   */
  const expandedKey = ref('');
  let rest: ReturnType<typeof setTimeout> | undefined;
  const isPressed = ref(false);
  const listeners = new AbortController();
  const capture = { signal: listeners.signal, capture: true };

  function leaveRow({ target }: Event): void {
    if (!activeKey.value || !(target instanceof Element) || pickerLayerOf(target)) return;
    if (!elementOf(activeKey.value)?.contains(target)) activeKey.value = '';
  }

  function onPress(event: Event): void {
    isPressed.value = true;
    leaveRow(event);
  }

  /** The click comes after the release. */
  function onRelease(): void {
    setTimeout(() => (isPressed.value = false));
  }

  document.addEventListener('focusin', leaveRow, capture);
  document.addEventListener('pointerdown', onPress, capture);
  // A context menu and a drag take the release for themselves.
  for (const end of ['pointerup', 'pointercancel', 'contextmenu']) {
    document.addEventListener(end, onRelease, capture);
  }
  onBeforeUnmount(() => {
    listeners.abort();
    clearTimeout(rest);
  });

  watch([activeKey, isPressed], () => {
    clearTimeout(rest);
    if (!isPressed.value) rest = setTimeout(() => (expandedKey.value = activeKey.value), REST);
  });

  return { activeKey, expandedKey: readonly(expandedKey) };
}
