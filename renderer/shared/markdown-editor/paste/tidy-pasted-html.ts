import { isShownImage } from '../images/shown-image';
import { keepMarkers } from './list-markers';
import { restoreOfficeLists } from './office-lists';
import { tidyTables } from './pasted-tables';
import { restoreTasks } from './pasted-tasks';
import { readWrittenNumbers } from './written-numbers';

/** Attributes that mean something to the editor; others could bring a foreign page's look along. */
const KEPT_ATTRIBUTES = new Set([
  'align',
  'alt',
  'data-checked',
  'data-marker',
  'data-pm-slice',
  'data-type',
  'dir',
  'height',
  'href',
  'src',
  'start',
  'style',
  'title',
  'width',
]);

/** Markup from office programs and web pages, as the editor can read it. */
export function tidyPastedHtml(html: string, plainText = ''): string {
  const pasted = new DOMParser().parseFromString(html, 'text/html');
  const { body } = pasted;
  joinNestedLists(body);
  readWrittenNumbers(pasted, plainText);
  restoreOfficeLists(body);
  restoreTasks(body);
  keepMarkers(body);
  tidyTables(body);
  for (const image of body.querySelectorAll('img')) {
    if (!isShownImage(image.getAttribute('src'))) image.remove();
  }
  // Footnotes and contents lead to places in the document that they were copied from.
  for (const link of body.querySelectorAll('a[href^="#"]')) link.removeAttribute('href');
  for (const row of body.querySelectorAll('table tr:first-child')) makeHeader(row);
  // Mail programs write a blank line so; the editor would leave it out.
  for (const line of body.querySelectorAll('div:has(> br:only-child)')) {
    if (!line.textContent) line.replaceWith(document.createElement('p'));
  }
  for (const element of body.querySelectorAll('*')) {
    for (const { name } of [...element.attributes]) {
      // A code block tells its language in its class.
      const isLanguage = name === 'class' && element.matches('pre, code');
      if (!KEPT_ATTRIBUTES.has(name) && !isLanguage) element.removeAttribute(name);
    }
  }
  return body.innerHTML;
}

/** Some programs put an inner list beside the item that it belongs to. */
function joinNestedLists(body: HTMLElement): void {
  for (const list of body.querySelectorAll(':is(ul, ol) > :is(ul, ol)')) {
    const item = list.previousElementSibling;
    if (item) item.append(list);
    else list.parentElement?.before(list);
  }
}

/** Markdown knows no table without one, so the first row will be it anyway. */
function makeHeader(row: Element): void {
  if (row.closest('table')?.querySelector('tr') !== row) return;
  for (const cell of row.querySelectorAll(':scope > td')) {
    const header = document.createElement('th');
    for (const { name, value } of cell.attributes) header.setAttribute(name, value);
    header.append(...cell.childNodes);
    cell.replaceWith(header);
  }
}
