/** Moves through an open menu by key, as the system's menus do. */

const isItem = (element: Element): element is HTMLElement =>
  element.matches('.menu-item:not([aria-disabled=true])');

const itemsOf = (menu: Element): HTMLElement[] => [...menu.children].filter(isItem);

/** The marked item of the innermost menu that has one. */
export const currentItem = (root: HTMLElement): HTMLElement | undefined =>
  [...root.querySelectorAll<HTMLElement>('.menu-item.current')].at(-1);

export function markItem(root: HTMLElement, item: HTMLElement | undefined): void {
  for (const other of root.querySelectorAll('.current')) other.classList.remove('current');
  // A submenu stays open as long as the items that lead to it are marked.
  for (
    let step = item;
    step;
    step = step.parentElement?.closest<HTMLElement>('.menu-item') ?? undefined
  )
    step.classList.add('current');
  item?.scrollIntoView({ block: 'nearest' });
}

export function pressInMenu(root: HTMLElement, key: string): void {
  const current = currentItem(root);
  const items = itemsOf(current?.parentElement ?? root);
  const at = current ? items.indexOf(current) : -1;
  const submenu = current?.querySelector(':scope > .menu');
  switch (key) {
    case 'ArrowDown':
      return markItem(root, items[(at + 1) % items.length]);
    case 'ArrowUp':
      return markItem(root, items.at(at <= 0 ? -1 : at - 1));
    case 'Home':
      return markItem(root, items[0]);
    case 'End':
      return markItem(root, items.at(-1));
    case 'ArrowRight':
      if (submenu) markItem(root, itemsOf(submenu)[0]);
      return;
    case 'ArrowLeft':
      markItem(root, current?.parentElement?.closest<HTMLElement>('.menu-item') ?? current);
      return;
    case 'Enter':
    case ' ':
      if (submenu) markItem(root, itemsOf(submenu)[0]);
      else current?.click();
      return;
    default: {
      const letter = key.toLowerCase();
      const after = [...items.slice(at + 1), ...items.slice(0, at + 1)];
      const label = (item: HTMLElement): string =>
        item.querySelector('.label')?.textContent?.toLowerCase() ?? '';
      const found = after.find((item) => label(item).startsWith(letter));
      if (key.length === 1 && found) markItem(root, found);
    }
  }
}
