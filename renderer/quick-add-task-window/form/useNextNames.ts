import { computed, ref } from 'vue';

/** The names of further tasks, for who types on while the service takes its time with this one. */
export function useNextNames() {
  /** The person has asked for an empty window meanwhile. */
  const isWindowAsked = ref(false);
  const typed = ref('');
  /** The person has asked for these as well. */
  const finished = ref<string[]>([]);
  const names = computed(() => [...finished.value, typed.value].filter((name) => name.trim()));

  function finish(): void {
    if (typed.value.trim()) finished.value.push(typed.value);
    typed.value = '';
  }

  function take(): { name: string; isAskedFor: boolean } {
    const name = finished.value.shift();
    if (name !== undefined) return { name, isAskedFor: true };
    const begun = typed.value;
    typed.value = '';
    return { name: begun, isAskedFor: false };
  }

  return { isWindowAsked, typed, names, finish, take };
}
