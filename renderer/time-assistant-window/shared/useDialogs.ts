import { shallowReactive } from 'vue';

/**
 * The dialogs of a view, of which one can be open, by their names. `Subjects` says what each is opened
 * with: it gets its own copy, so that a reload changes nothing under the person's hands.
 */
export function useDialogs<Subjects extends object>() {
  type Name = keyof Subjects;
  /** They stay when a dialog closes: it still shows them as it fades. */
  const subjects = shallowReactive<Partial<Subjects>>({});
  const state = shallowReactive<{ open: Name | null }>({ open: null });

  function close(): void {
    state.open = null;
  }

  return {
    state,
    subjects,
    open<One extends Name>(name: One, subject: Subjects[One]): void {
      // A copy, since the same item may be opened again, and then the dialog begins anew.
      const copy = Array.isArray(subject) ? [...subject] : { ...subject };
      Object.assign(subjects, { [name]: copy });
      state.open = name;
    },
    close,
    /** What binds a dialog's component to its name. Its work may end when another one is open. */
    shown: (name: Name, onClose = close) => ({
      modelValue: state.open === name,
      'onUpdate:modelValue': () => {
        if (state.open === name) onClose();
      },
    }),
  };
}
