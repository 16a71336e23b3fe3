import type { TimerListColumn } from './records';

export const DEFAULT_TIMER_COLUMNS: readonly Readonly<TimerListColumn>[] = [
  { name: 'name', text: 'Timer', visible: true, sortable: true, resizable: true },
  { name: 'project', text: 'Project', visible: true, sortable: true, resizable: true },
  { name: 'tasklist', text: 'Task list', visible: false, sortable: true, resizable: true },
  { name: 'task', text: 'Task', visible: false, sortable: true, resizable: true },
  { name: 'company', text: 'Company', visible: true, sortable: true, resizable: true },
  { name: 'estimate', text: 'Estimate', visible: false, sortable: true, resizable: true },
  { name: 'startTime', text: 'Start', visible: false, sortable: true, resizable: true },
  { name: 'time', text: 'Time', visible: true, sortable: true, resizable: false },
];

/** As older versions stored it: some fields and columns are missing, and "status" still exists. */
type StoredColumn = Partial<Omit<TimerListColumn, 'name'>> & { name: string };

/** The stored list in its order, completed with the columns that it lacks. */
export function normalizeTimerColumns(
  stored: readonly (StoredColumn | null | undefined)[],
): TimerListColumn[] {
  const columns: TimerListColumn[] = [];
  for (const column of stored) {
    if (!column || column.name === 'status') continue;
    if (columns.some(({ name }) => name === column.name)) continue;
    columns.push(completeColumn(column));
  }
  DEFAULT_TIMER_COLUMNS.forEach((missing, place) => {
    if (columns.some(({ name }) => name === missing.name)) return;
    columns.splice(placeAfterNeighbour(columns, place), 0, { ...missing });
  });
  return columns;
}

function completeColumn(column: StoredColumn): TimerListColumn {
  const known = DEFAULT_TIMER_COLUMNS.find(({ name }) => name === column.name);
  return {
    // Columns of other versions stay in the list, though nothing here shows them.
    name: column.name as TimerListColumn['name'],
    text: known?.text ?? column.text ?? '',
    visible: column.name === 'time' || (column.visible ?? false),
    sortable: column.sortable ?? known?.sortable ?? false,
    resizable: column.resizable ?? known?.resizable ?? false,
  };
}

/** Right after the nearest column that comes before it in the default order. */
function placeAfterNeighbour(columns: readonly TimerListColumn[], place: number): number {
  for (const { name } of DEFAULT_TIMER_COLUMNS.slice(0, place).reverse()) {
    const found = columns.findIndex((column) => column.name === name);
    if (found >= 0) return found + 1;
  }
  return columns.length;
}
