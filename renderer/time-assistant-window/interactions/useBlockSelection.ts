import type { WorkBlock } from '@common/time-assistant/records';
import { computed, ref, type ComputedRef, type Ref } from 'vue';

export interface BlockSelection {
  /** Cmd or Ctrl is held: a click on a work block splits it. */
  isSplitting: Readonly<Ref<boolean>>;
  /** Shift is held: a click selects it, to be merged with its neighbours. */
  isMerging: Readonly<Ref<boolean>>;
  /** By their start. */
  selectedBlocks: ComputedRef<readonly WorkBlock[]>;
  isSelected(blockId: string): boolean;
  select(blockId: string): void;
  clear(): void;
}

export function useBlockSelection(_workBlocks: () => readonly WorkBlock[]): BlockSelection {
  return {
    isSplitting: ref(false),
    isMerging: ref(false),
    selectedBlocks: computed(() => []),
    isSelected: () => false,
    select() {},
    clear() {},
  };
}
