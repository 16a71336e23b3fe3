/** Electron takes no other numbers for places and sizes. */
export function requireWholeNumbers(values: object): void {
  for (const [name, value] of Object.entries(values)) {
    if (!Number.isInteger(value))
      throw new TypeError(`Error processing argument at index 0, conversion failure from ${name}`);
  }
}
