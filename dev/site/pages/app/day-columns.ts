interface Span {
  /** Minutes of the day. */
  from: number;
  to: number;
}

interface Placed<Item> {
  item: Item;
  column: number;
  /** Columns that the items around it share. */
  columns: number;
}

/** Puts items that overlap side by side. */
export function placeSideBySide<Item extends Span>(items: Item[]): Placed<Item>[] {
  const placed: Placed<Item>[] = [];
  let group: Placed<Item>[] = [];
  let groupEnd = -1;
  const close = (): void => {
    const columns = Math.max(0, ...group.map(({ column }) => column + 1));
    for (const one of group) one.columns = columns;
    group = [];
  };
  for (const item of items.toSorted((a, b) => a.from - b.from || b.to - a.to)) {
    if (item.from >= groupEnd) close();
    const taken = new Set(
      group.filter((other) => other.item.to > item.from).map(({ column }) => column),
    );
    let column = 0;
    while (taken.has(column)) column += 1;
    const one = { item, column, columns: 1 };
    group.push(one);
    placed.push(one);
    groupEnd = Math.max(groupEnd, item.to);
  }
  close();
  return placed;
}
