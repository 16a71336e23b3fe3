import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { isModalOpen } from '@shared/kit/dialogs/layers';
import { computed, onScopeDispose, ref, shallowRef, watch, type ComputedRef, type Ref } from 'vue';

export interface BlockSelection {
  /** Cmd or Ctrl is held: a click on a work block splits it. */
  isSplitting: Readonly<Ref<boolean>>;
  /** Shift is held: a click selects it, to be merged with its neighbours. */
  isMerging: Readonly<Ref<boolean>>;
  /** By their start; always neighbours. */
  selectedBlocks: ComputedRef<readonly WorkBlock[]>;
  isSelected(blockId: string): boolean;
  select(blockId: string): void;
  clear(): void;
}

type HeldKeys = Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>;

const NO_KEYS: HeldKeys = { shiftKey: false, ctrlKey: false, metaKey: false };

/** Capital letters merge nothing. */
const isWriting = ({ target }: Event): boolean =>
  target instanceof Element && target.matches('input, textarea, [contenteditable="true"]');

export function useBlockSelection(workBlocks: () => readonly WorkBlock[]): BlockSelection {
  const isSplitting = ref(false);
  const isMerging = ref(false);
  const selectedIds = shallowRef<readonly string[]>([]);

  const ordered = computed(() =>
    [...workBlocks()].sort((one, other) => one.startTime - other.startTime),
  );
  const selectedBlocks = computed(() => {
    const isChosen = ({ id }: WorkBlock): boolean => selectedIds.value.includes(id);
    const first = ordered.value.findIndex(isChosen);
    return first < 0 ? [] : ordered.value.slice(first, ordered.value.findLastIndex(isChosen) + 1);
  });
  const shownIds = computed(() => new Set(selectedBlocks.value.map(({ id }) => id)));

  function clear(): void {
    selectedIds.value = [];
  }

  /** Blocks that have gone with their day, or into another block, don't come back selected. */
  watch(workBlocks, () => selectedBlocks.value.length || clear());

  function select(blockId: string): void {
    const clicked = ordered.value.findIndex(({ id }) => id === blockId);
    if (clicked < 0) return;
    const run = selectedBlocks.value.map(({ id }) => id);
    if (run.includes(blockId)) {
      const isAtEnd = blockId === run[0] || blockId === run.at(-1);
      selectedIds.value = isAtEnd ? run.filter((id) => id !== blockId) : [blockId];
    } else {
      selectedIds.value = [...run, blockId];
    }
  }

  function follow({ shiftKey, ctrlKey, metaKey }: HeldKeys): void {
    isSplitting.value = ctrlKey || metaKey;
    isMerging.value = shiftKey && !isSplitting.value;
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.defaultPrevented || isModalOpen()) return;
    if (event.key === 'Escape') clear();
    if (!isWriting(event)) follow(event);
  }

  function onPress({ button, shiftKey }: PointerEvent): void {
    if (button === 0 && !shiftKey && !isModalOpen()) clear();
  }

  const listeners = new AbortController();
  const { signal } = listeners;
  window.addEventListener('keydown', onKeyDown, { signal });
  window.addEventListener('keyup', follow, { signal });
  window.addEventListener('pointermove', follow, { signal, passive: true });
  window.addEventListener('pointerdown', onPress, { signal });
  window.addEventListener('blur', () => follow(NO_KEYS), { signal });
  onScopeDispose(() => listeners.abort());

  return {
    isSplitting,
    isMerging,
    selectedBlocks,
    isSelected: (blockId) => shownIds.value.has(blockId),
    select,
    clear,
  };
}
