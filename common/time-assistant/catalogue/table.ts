/** A table from groups of keys that share a value. Looked up as a map: "constructor" is no app. */
export function tableOf<Value>(
  groups: readonly (readonly [value: Value, keys: string])[],
): ReadonlyMap<string, Value> {
  return new Map(
    groups.flatMap(([value, keys]) =>
      keys
        .trim()
        .split(/\s+/)
        .map((key) => [key, value] as const),
    ),
  );
}

/** Longest first; keys of one length stay in their order. */
export function longestFirst(table: ReadonlyMap<string, unknown>): string[] {
  return [...table.keys()].sort((one, other) => other.length - one.length);
}
