import { computed, shallowRef, type ComputedRef } from 'vue';

type Modifiers = Pick<MouseEvent, 'shiftKey' | 'metaKey' | 'ctrlKey'>;

export interface GridSelection {
  /** In the order in which they were selected. */
  selected: ComputedRef<ReadonlySet<string>>;
  selectedIds: ComputedRef<string[]>;
  selectedCount: ComputedRef<number>;
  hasSelection: ComputedRef<boolean>;
  isSelected(id: string): boolean;
  selectOnly(id: string): void;
  toggle(id: string): void;
  /** From the row that was last selected; `ids` are those in view. */
  selectRange(id: string, ids: readonly string[]): void;
  handleClick(id: string, click: Modifiers, ids: readonly string[]): void;
  selectAll(ids: readonly string[]): void;
  deselect(ids: readonly string[]): void;
  clear(): void;
  /** Drops what is no longer among these. */
  pruneTo(ids: readonly string[]): void;
}

/** The selected rows of a list, by their ids. */
export function useGridSelection(): GridSelection {
  const selected = shallowRef<ReadonlySet<string>>(new Set());
  let anchor: string | null = null;

  function selectOnly(id: string): void {
    selected.value = new Set([id]);
    anchor = id;
  }

  function toggle(id: string): void {
    const next = new Set(selected.value);
    if (!next.delete(id)) next.add(id);
    selected.value = next;
    anchor = id;
  }

  function selectRange(id: string, ids: readonly string[]): void {
    const [from, to] = [anchor === null ? -1 : ids.indexOf(anchor), ids.indexOf(id)];
    if (from < 0 || to < 0) return selectOnly(id);
    const range = ids.slice(Math.min(from, to), Math.max(from, to) + 1);
    selected.value = new Set([...selected.value, ...range]);
  }

  function pruneTo(ids: readonly string[]): void {
    const kept = new Set(ids);
    const next = [...selected.value].filter((id) => kept.has(id));
    if (next.length < selected.value.size) selected.value = new Set(next);
    if (anchor !== null && !kept.has(anchor)) anchor = null;
  }

  return {
    selected: computed(() => selected.value),
    selectedIds: computed(() => [...selected.value]),
    selectedCount: computed(() => selected.value.size),
    hasSelection: computed(() => selected.value.size > 0),
    isSelected: (id) => selected.value.has(id),
    selectOnly,
    toggle,
    selectRange,
    handleClick(id, { shiftKey, metaKey, ctrlKey }, ids) {
      if (shiftKey) selectRange(id, ids);
      else if (metaKey || ctrlKey) toggle(id);
      else selectOnly(id);
    },
    selectAll(ids) {
      selected.value = new Set(ids);
    },
    deselect(ids) {
      const done = new Set(ids);
      pruneTo([...selected.value].filter((id) => !done.has(id)));
    },
    clear() {
      if (!selected.value.size) return;
      selected.value = new Set();
      anchor = null;
    },
    pruneTo,
  };
}
