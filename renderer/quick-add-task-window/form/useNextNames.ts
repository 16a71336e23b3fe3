import { computed, ref } from 'vue';

interface NextTask {
  /** Its name, and a line for each subtask that was pasted with it. */
  text: string;
  /** The person wants this task created as soon as it is its turn. */
  isAskedFor: boolean;
}

/** What further tasks begin with, for who types on while the service takes its time with this one. */
export function useNextNames() {
  /** The person has asked for an empty window meanwhile. */
  const isWindowAsked = ref(false);
  const typed = ref('');
  /** Pasted with the name that is being typed. */
  const pastedSubtasks = ref<string[]>([]);
  const waiting = ref<NextTask[]>([]);

  const typedText = () => [typed.value, ...pastedSubtasks.value].join('\n');
  const texts = computed(() =>
    [...waiting.value.map(({ text }) => text), typedText()].filter((text) => text.trim()),
  );

  function forgetTyped(): void {
    typed.value = '';
    pastedSubtasks.value = [];
  }

  function finish(): void {
    if (!typed.value.trim()) return;
    waiting.value.push({ text: typedText(), isAskedFor: true });
    forgetTyped();
    // This name has filled it. Another wish is for the one after.
    isWindowAsked.value = false;
  }

  /** Goes on after an end of the window or of its task. Nobody waits for these any more, so each is shown first. */
  function restore(left: readonly string[]): void {
    waiting.value = left.map((text) => ({ text, isAskedFor: false }));
    forgetTyped();
  }

  function take(): { name: string; subtasks: string[]; isAskedFor: boolean } {
    const next = waiting.value.shift();
    const { text, isAskedFor } = next ?? { text: typedText(), isAskedFor: false };
    if (!next) forgetTyped();
    const [name = '', ...subtasks] = text.split('\n');
    return { name, subtasks, isAskedFor };
  }

  return {
    isWindowAsked,
    typed,
    pastedSubtasks,
    /** Of all tasks that are to follow. */
    texts,
    names: computed(() => texts.value.map((text) => text.split('\n')[0])),
    finish,
    restore,
    take,
  };
}

export type NextNames = ReturnType<typeof useNextNames>;
