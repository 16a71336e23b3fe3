/**
 * What a driver or a person can do to the desktop from outside the app, and read from it.
 *
 * Each facility of the `electron` module adds its own operations to `Controls` by declaration
 * merging and provides them when it loads, so that a facility and the way to press its buttons
 * stand in one file. Operations take and answer plain data: the driver lives in another process.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- filled by the facilities
export interface Controls {}

type Operation = (...args: never[]) => unknown;

const operations = new Map<string, Operation>();

export function provideControl<Name extends keyof Controls>(
  name: Name,
  operation: Controls[Name],
): void {
  operations.set(name, operation);
}

export async function runControl(name: string, args: unknown[]): Promise<unknown> {
  const operation = operations.get(name);
  if (!operation) throw new Error(`The desktop has no control named "${name}"`);
  return await operation(...(args as never[]));
}

/** Something changed that the view for people shows (a window, a menu, a dialog, a notification). */
export type DesktopChange = { topic: string; detail?: unknown };

const observers = new Set<(change: DesktopChange) => void>();

export function observeDesktop(observer: (change: DesktopChange) => void): () => void {
  observers.add(observer);
  return () => observers.delete(observer);
}

export function announceChange(change: DesktopChange): void {
  for (const observer of observers) observer(change);
}
