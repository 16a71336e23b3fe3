/** One measured figure; `limit` is the most it may be. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  limit?: number;
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN;
}
