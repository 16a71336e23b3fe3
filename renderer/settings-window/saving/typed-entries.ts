import { onScopeDispose } from 'vue';

/** One for each field of a list: adds what stands in it, and answers whether that was anything. */
const adders = new Set<() => boolean>();

/** Has this called before the window closes. */
export function addAtClosing(addTyped: () => boolean): void {
  adders.add(addTyped);
  onScopeDispose(() => adders.delete(addTyped));
}

/** Answers whether there was anything in a field. */
export const addTypedEntries = (): boolean => [...adders].map((add) => add()).includes(true);
