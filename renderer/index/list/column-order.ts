import type { TimerListColumn, TimerListColumnName } from '@common/settings/records';

type Columns = readonly TimerListColumn[];

const shownFirst = (columns: Columns): TimerListColumn[] => [
  ...columns.filter(({ visible }) => visible),
  ...columns.filter(({ visible }) => !visible),
];

/** One that is shown again comes last of those, one that is hidden first of the others. */
export function withVisibility(
  columns: Columns,
  name: TimerListColumnName,
  visible: boolean,
): TimerListColumn[] {
  return shownFirst(
    shownFirst(columns).map((column) => (column.name === name ? { ...column, visible } : column)),
  );
}

/** Moves a shown column to the place right before another one. */
export function withColumnBefore(
  columns: Columns,
  from: number,
  before: number,
): TimerListColumn[] {
  const ordered = shownFirst(columns);
  const [moved] = ordered.splice(from, 1);
  if (moved) ordered.splice(from < before ? before - 1 : before, 0, moved);
  return ordered;
}
