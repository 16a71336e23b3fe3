import type { InputEvent, WebContents } from 'electron';
import { log, loggableUrl } from './logger';

/*
 * The steps of a page from outside beyond itself: windows, tabs, other apps. Its own script could take
 * a hundred of them at once.
 */

/** Without anybody's hand, a page takes no more steps than these in this time. */
const MOST = { steps: 5, periodMs: 60_000 };

interface Steps {
  taken: number;
  periodStart: number;
  /** A hand has been at work there. */
  isUsed: boolean;
}

const stepsOf = new WeakMap<WebContents, Steps>();

/** A hand is at work in the page; a pointer that only passes says nothing. */
export function isRealInput({ type }: Pick<InputEvent, 'type'>): boolean {
  return REAL_INPUT.has(type);
}

const REAL_INPUT: ReadonlySet<string> = new Set([
  'mouseDown',
  'mouseUp',
  'rawKeyDown',
  'keyDown',
  'char',
  'gestureTap',
  'touchStart',
  'touchEnd',
]);

/** Begins to count. A window that a page has opened shares the limit of that page. */
export function limitSteps(page: WebContents, opener?: WebContents): void {
  const steps = (opener && stepsOf.get(opener)) ?? {
    taken: 0,
    periodStart: -Infinity,
    isUsed: false,
  };
  stepsOf.set(page, steps);
  page.on('input-event', (_event, input) => {
    if (isRealInput(input)) Object.assign(steps, { taken: 0, isUsed: true });
  });
}

/** Whether somebody has clicked or typed in the page, or in a window that came of it. */
export const wasUsed = (page: WebContents): boolean => stepsOf.get(page)?.isUsed === true;

/** Takes a step; false when the page has taken too many. A page that nobody limits takes all. */
export function mayStepOut(page: WebContents): boolean {
  const steps = stepsOf.get(page);
  if (!steps) return true;
  const now = Date.now();
  if (now - steps.periodStart >= MOST.periodMs)
    Object.assign(steps, { taken: 0, periodStart: now });
  steps.taken++;
  if (steps.taken === MOST.steps + 1) {
    const url = page.isDestroyed() ? '' : loggableUrl(page.getURL());
    log('WARN', 'PageSteps', 'A page opens too much by itself: the rest is dropped', { url });
  }
  return steps.taken <= MOST.steps;
}
