/** Too short to have read what has just appeared. */
const UNREAD_MS = 500;

export const isUnread = (shownAt: number): boolean => performance.now() - shownAt < UNREAD_MS;

/**
 * Something has appeared under the pointer: the second press of a double click was meant for what lay there
 * before. These aren't Vue's listeners: after one of its own on the way down, Vue takes a button that was
 * drawn in the same millisecond for one that the click didn't mean.
 */
export function dropSecondPresses(layer: HTMLElement | null, shownAt: () => number): void {
  const drop = (event: MouseEvent): void => {
    if (event.detail < 2 || !isUnread(shownAt())) return;
    event.preventDefault();
    event.stopPropagation();
  };
  layer?.addEventListener('mousedown', drop, true);
  layer?.addEventListener('click', drop, true);
}
