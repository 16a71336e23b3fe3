const sameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

export const holdsName = (names: readonly string[], name: string): boolean =>
  names.some((other) => sameName(other, name));

/** At the end, unless it is there already. */
export function addName(names: string[], name: string): void {
  if (!holdsName(names, name)) names.push(name);
}
