type Axis = 'horizontal' | 'vertical';

const STEPS: Record<Axis, Record<string, number>> = {
  horizontal: { ArrowRight: 1, ArrowLeft: -1 },
  vertical: { ArrowDown: 1, ArrowUp: -1 },
};

/**
 * Moves the focus through a row or column of controls, round at its ends, when the key is one for
 * that: an arrow along the axis, Home or End.
 */
export function moveFocusAlong(axis: Axis, event: KeyboardEvent, stops: HTMLElement[]): void {
  const focused = stops.findIndex((stop) => stop === document.activeElement);
  const step = STEPS[axis][event.key];
  let target: HTMLElement | undefined;
  if (event.key === 'Home') target = stops.at(0);
  else if (event.key === 'End') target = stops.at(-1);
  else if (step) target = stops.at(focused < 0 && step < 0 ? -1 : (focused + step) % stops.length);
  if (!target) return;
  event.preventDefault();
  target.focus();
}
