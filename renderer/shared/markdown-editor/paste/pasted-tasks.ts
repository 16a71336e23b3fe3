const WRITTEN_BOX = /^\s*(?:\[([ xX])\]|([☐☑☒]))\s*/;

/** Other programs draw a task as a plain list item: with a checkbox, its picture or a sign for it. */
export function restoreTasks(body: HTMLElement): void {
  for (const box of body.querySelectorAll<HTMLInputElement>('li input[type="checkbox"]')) {
    const item = box.closest('li');
    if (item && markAsTask(item, box.hasAttribute('checked'))) box.remove();
  }
  for (const item of body.querySelectorAll<HTMLLIElement>('li[role="checkbox"]')) {
    item.querySelector('img[aria-roledescription="checkbox"]')?.remove();
    markAsTask(item, item.ariaChecked === 'true');
  }
  for (const item of body.querySelectorAll('li')) {
    const [box, letter, sign] = WRITTEN_BOX.exec(item.textContent) ?? [];
    const text = firstTextIn(item);
    // A box in a text of its own is followed by the words.
    if (!box || !text?.data.includes(box.trim())) continue;
    if (!markAsTask(item, letter ? letter !== ' ' : sign !== '☐')) continue;
    text.data = text.data.replace(WRITTEN_BOX, '');
  }
}

function firstTextIn(element: Element): Text | null {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const { currentNode } = texts;
    if (currentNode instanceof Text && currentNode.data.trim()) return currentNode;
  }
  return null;
}

/** False for an item that is a task already, or can't be one. */
export function markAsTask(item: HTMLLIElement, isChecked: boolean): boolean {
  const list = item.parentElement;
  if (item.dataset.type || !list?.matches('ul')) return false;
  item.dataset.type = 'taskItem';
  item.dataset.checked = `${isChecked}`;
  list.dataset.type = 'taskList';
  return true;
}
