/** Electron takes -0 for a fraction, too. */
export const isWhole = (value: unknown): value is number =>
  Number.isInteger(value) && !Object.is(value, -0);

/** Electron takes no other numbers for places and sizes. */
export function requireWholeNumbers(values: object): void {
  for (const [name, value] of Object.entries(values)) {
    if (!Number.isInteger(value))
      throw new TypeError(`Error processing argument at index 0, conversion failure from ${name}`);
  }
}
