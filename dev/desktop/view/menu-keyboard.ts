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

const TYPING_MS = 1000;
let typed = { root: document.body, text: '', at: 0 };

const isTyping = (root: HTMLElement): boolean =>
  typed.root === root && performance.now() - typed.at < TYPING_MS;

/** The next item that begins with what is being typed. */
function typedItem(root: HTMLElement, items: HTMLElement[], at: number, key: string) {
  const letter = key.toLowerCase();
  const text = (isTyping(root) ? typed.text : '') + letter;
  typed = { root, text, at: performance.now() };
  // The same letter again leads on; another one may still mean the item that is marked.
  const isSame = text === letter.repeat(text.length);
  const start = isSame ? at + 1 : Math.max(at, 0);
  return [...items.slice(start), ...items.slice(0, start)].find((item) =>
    item
      .querySelector('.label')
      ?.textContent.toLowerCase()
      .startsWith(isSame ? letter : text),
  );
}

export function pressInMenu(root: HTMLElement, key: string): void {
  const current = currentItem(root);
  const items = itemsOf(current?.parentElement ?? root);
  const at = current ? items.indexOf(current) : -1;
  const submenu = current?.querySelector(':scope > .menu');
  // A space may belong to a name.
  switch (key === ' ' && !isTyping(root) ? 'Enter' : key) {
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
      if (submenu) markItem(root, itemsOf(submenu)[0]);
      else current?.click();
      return;
    default: {
      const found = key.length === 1 && typedItem(root, items, at, key);
      if (found) markItem(root, found);
    }
  }
}
