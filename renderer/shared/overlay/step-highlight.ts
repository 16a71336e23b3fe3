const isEnabled = (row: object) => !('disabled' in row && row.disabled);

/** The position of the next row that can be chosen, round at both ends; -1 when there is none. */
export function stepHighlight(rows: readonly object[], from: number, step: 1 | -1): number {
  const enabled = rows.flatMap((row, index) => (isEnabled(row) ? [index] : []));
  const place = enabled.indexOf(from);
  const next = place < 0 && step < 0 ? -1 : (place + step) % enabled.length;
  return enabled.at(next) ?? -1;
}
