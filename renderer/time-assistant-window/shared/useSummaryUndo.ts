import { computed, shallowRef, type ComputedRef, type Ref } from 'vue';

interface SummaryUndo {
  /** Puts another text into the field and remembers the one before. */
  replace(next: string): void;
  undo(): void;
  /** While the field still says what was put there. */
  canUndo: ComputedRef<boolean>;
  /** For a field that gets a new subject. */
  forget(): void;
}

/** For a text field that an answer of the AI may replace. */
export function useSummaryUndo(text: Ref<string>): SummaryUndo {
  const replacement = shallowRef<{ before: string; after: string } | null>(null);
  const canUndo = computed(() => replacement.value?.after === text.value);

  return {
    canUndo,
    replace(next) {
      if (next === text.value) return;
      replacement.value = { before: text.value, after: next };
      text.value = next;
    },
    undo() {
      if (!replacement.value || !canUndo.value) return;
      text.value = replacement.value.before;
      replacement.value = null;
    },
    forget() {
      replacement.value = null;
    },
  };
}
