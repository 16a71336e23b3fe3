import { commandLetter } from '@common/keys/command-letter';
import { returnFocus } from '@shared/kit/dialogs/dialog-focus';
import { nextTick, onBeforeUnmount, onMounted, watch, type Ref } from 'vue';

interface RowFocusOptions {
  list: Readonly<Ref<HTMLElement | null>>;
  /** Changes with the rows. */
  rows: () => unknown;
  /** Space on a row. */
  onToggle: (id: string) => void;
  /** Enter on a row. */
  onOpen: (id: string) => void;
  /** Shift and an arrow. */
  onExtend: (from: string, to: string) => void;
  onSelectAll: () => void;
}

const ROW = '[data-row]';

/**
 * The keyboard in a list of rows (`data-row` holds their ids): one Tab stop, up and down from row to
 * row, left and right among a row's controls. The focus stays in its place when a row goes away.
 */
export function useRowFocus(options: RowFocusOptions) {
  const { list, rows, onToggle, onOpen, onExtend, onSelectAll } = options;
  let stop: HTMLElement | null = null;
  let stopIndex = 0;
  /** The focus is in the list, or in a dialog that was opened from there. */
  let isOurs = false;

  const rowElements = (): HTMLElement[] => [
    ...(list.value?.querySelectorAll<HTMLElement>(ROW) ?? []),
  ];

  function moveStop(row: HTMLElement | undefined): void {
    if (stop) stop.tabIndex = -1;
    stop = row ?? null;
    if (stop) stop.tabIndex = 0;
  }

  function onFocusIn({ target }: FocusEvent): void {
    if (!(target instanceof Element) || !list.value) return;
    const page = list.value.closest('body > *');
    if (!page?.contains(target)) return;
    const row = list.value.contains(target) ? target.closest<HTMLElement>(ROW) : null;
    isOurs = row !== null;
    if (!row) return;
    moveStop(row);
    stopIndex = rowElements().indexOf(row);
  }

  /** Gives a lost focus to the row that had it last, or to the one that stands there now. */
  async function refocus(): Promise<void> {
    await restoreStop();
    const { activeElement } = document;
    // A button that has just been disabled keeps the focus until the next picture.
    if (activeElement instanceof HTMLElement && activeElement.matches(':disabled')) {
      activeElement.blur();
    }
    returnFocus(stop);
  }

  async function restoreStop(): Promise<void> {
    await nextTick();
    if (!stop?.isConnected) {
      const elements = rowElements();
      moveStop(elements[Math.min(stopIndex, elements.length - 1)]);
    }
  }

  function goTo(from: HTMLElement, to: HTMLElement | undefined, event: KeyboardEvent): void {
    event.preventDefault();
    if (!to) return;
    const cell =
      event.target instanceof Element && event.target.closest<HTMLElement>('[data-cell]');
    const same = cell && to.querySelector<HTMLElement>(`[data-cell="${cell.dataset.cell}"] > *`);
    (same || to).focus();
    if (event.shiftKey) onExtend(from.dataset.row ?? '', to.dataset.row ?? '');
  }

  function onKeydown(event: KeyboardEvent): void {
    const { key, target, ctrlKey, metaKey, altKey } = event;
    const row = target instanceof Element ? target.closest<HTMLElement>(ROW) : null;
    if (!row || altKey) return;
    const elements = rowElements();
    const place = elements.indexOf(row);
    if (ctrlKey || metaKey) {
      if (commandLetter(event) !== 'a') return;
      event.preventDefault();
      onSelectAll();
    } else if (key === 'ArrowDown') goTo(row, elements[place + 1], event);
    else if (key === 'ArrowUp') goTo(row, elements[place - 1], event);
    else if (key === 'Home') goTo(row, elements[0], event);
    else if (key === 'End') goTo(row, elements.at(-1), event);
    else if (key === 'ArrowRight' || key === 'ArrowLeft') {
      event.preventDefault();
      const stops = [row, ...row.querySelectorAll<HTMLElement>('button, input')];
      const step = key === 'ArrowRight' ? 1 : -1;
      stops[stops.indexOf(target as HTMLElement) + step]?.focus();
    } else if (target === row && (key === ' ' || key === 'Enter')) {
      event.preventDefault();
      const act = key === ' ' ? onToggle : onOpen;
      act(row.dataset.row ?? '');
    }
  }

  watch(rows, () => void (isOurs ? refocus() : restoreStop()), { flush: 'post' });
  onMounted(() => {
    document.addEventListener('focusin', onFocusIn);
    void restoreStop();
  });
  onBeforeUnmount(() => document.removeEventListener('focusin', onFocusIn));

  return { onKeydown, refocus };
}
