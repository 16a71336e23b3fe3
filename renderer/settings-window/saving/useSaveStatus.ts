import { onScopeDispose, ref } from 'vue';

const SAVED_FOR_MS = 2500;

export type SaveStatus = 'saved' | 'failed' | null;

/** Whether the last change was stored. Success is told for a moment, a failure until the next change. */
export function useSaveStatus() {
  const status = ref<SaveStatus>(null);
  let clearing: ReturnType<typeof setTimeout> | undefined;

  function showStatus(next: 'saved' | 'failed'): void {
    clearTimeout(clearing);
    status.value = next;
    if (next === 'saved') clearing = setTimeout(() => (status.value = null), SAVED_FOR_MS);
  }

  onScopeDispose(() => clearTimeout(clearing));

  return { status, showStatus };
}
