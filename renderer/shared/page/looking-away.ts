/**
 * Whether a "blur" tells that the whole window has lost the keyboard: the field stays the active one, and
 * whoever only looks something up elsewhere goes on in it.
 */
export const isLookingAway = ({ target }: FocusEvent): boolean => target === document.activeElement;

/** For a field that selects all on arrival, so that what is typed replaces it. Listen to both events. */
export function selectOnArrival() {
  let isReturning = false;
  return {
    arrive({ target }: FocusEvent): void {
      if (!(target instanceof HTMLInputElement)) return;
      // Nobody can go on in a full one.
      const isFull = target.value.length === target.maxLength;
      if (!isReturning || isFull) target.select();
    },
    leave(event: FocusEvent): void {
      isReturning = isLookingAway(event);
    },
  };
}
