import type { MenuItemConstructorOptions } from 'electron';

export type MenuItems = MenuItemConstructorOptions[];

/** One list of all items, a separator between the groups that have any. */
export function joinGroups(groups: readonly MenuItems[]): MenuItems {
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, index) => (index > 0 ? [{ type: 'separator' }, ...group] : group));
}
