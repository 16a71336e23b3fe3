import { computed, ref } from 'vue';

interface NextName {
  name: string;
  /** The person wants this task created as soon as it is its turn. */
  isAskedFor: boolean;
}

/** The names of further tasks, for who types on while the service takes its time with this one. */
export function useNextNames() {
  /** The person has asked for an empty window meanwhile. */
  const isWindowAsked = ref(false);
  const typed = ref('');
  const waiting = ref<NextName[]>([]);
  const names = computed(() =>
    [...waiting.value.map(({ name }) => name), typed.value].filter((name) => name.trim()),
  );

  function finish(): void {
    if (!typed.value.trim()) return;
    waiting.value.push({ name: typed.value, isAskedFor: true });
    typed.value = '';
    // This name has filled it. Another wish is for the one after.
    isWindowAsked.value = false;
  }

  /** Goes on after an end of the window or of its task. Nobody waits for these any more, so each is shown first. */
  function restore(left: readonly string[]): void {
    waiting.value = left.map((name) => ({ name, isAskedFor: false }));
    typed.value = '';
  }

  function take(): NextName {
    const next = waiting.value.shift();
    if (next) return next;
    const name = typed.value;
    typed.value = '';
    return { name, isAskedFor: false };
  }

  return { isWindowAsked, typed, names, finish, restore, take };
}

export type NextNames = ReturnType<typeof useNextNames>;
