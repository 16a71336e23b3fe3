/**
 * The script that calls a function in a page, which gets its source. So the function may use
 * nothing from outside but its arguments: plain values, and functions of the same kind.
 */
export function pageScript<Args extends unknown[]>(
  run: (...args: Args) => unknown,
  ...args: Args
): string {
  const texts = args.map((arg) => (typeof arg === 'function' ? String(arg) : JSON.stringify(arg)));
  return `(${String(run)})(${texts.join(', ')})`;
}

/** Where scripts run that share a page's document, but none of its own scripts' values. */
export const APART_FROM_PAGE = 1201;
