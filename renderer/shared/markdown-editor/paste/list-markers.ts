/*
 * Markdown numbers its lists with figures. Where another marker means something, as in a contract, it
 * stands as text before the line.
 */

const LINES = 'p, div, h1, h2, h3, h4, h5, h6';

/** The markers that Markdown's lists have. */
export const NUMBER = /^(0|[1-9]\d{0,8})([.)])$/;

/** The element that holds the first words of an item or paragraph. */
export function firstLineOf(block: Element): Element {
  const first = [...block.childNodes].find(({ textContent }) => textContent?.trim());
  return first instanceof Element && first.matches(LINES) ? firstLineOf(first) : block;
}

export function writeMarker(block: Element, marker: string): void {
  firstLineOf(block).prepend(`${marker} `);
}

/** Another kind of element with the same content. */
export function renamed(element: Element, tag: string): HTMLElement {
  const next = document.createElement(tag);
  next.append(...element.childNodes);
  element.replaceWith(next);
  return next;
}

const ROMAN: Record<string, number> = {
  ...{ m: 1000, cm: 900, d: 500, cd: 400, c: 100, xc: 90 },
  ...{ l: 50, xl: 40, x: 10, ix: 9, v: 5, iv: 4, i: 1 },
};

function romanOf(number: number): string {
  const [sign, value] = Object.entries(ROMAN).find(([, least]) => least <= number) ?? [];
  return sign && value ? sign + romanOf(number - value) : '';
}

function lettersOf(number: number): string {
  if (number < 1) return '';
  const letter = String.fromCharCode(97 + ((number - 1) % 26));
  return lettersOf(Math.floor((number - 1) / 26)) + letter;
}

/** By the names that markup and styles have for them. */
const COUNTERS: readonly [RegExp, (number: number) => string][] = [
  [/^(?:a|lower-(?:alpha|latin))$/, lettersOf],
  [/^(?:A|upper-(?:alpha|latin))$/, (number) => lettersOf(number).toUpperCase()],
  [/^(?:i|lower-roman)$/, romanOf],
  [/^(?:I|upper-roman)$/, (number) => romanOf(number).toUpperCase()],
];

/** Lists of "a., b." or "§ 4, § 5" become lines that begin so; those of figures keep their numbers. */
export function keepMarkers(body: HTMLElement): void {
  for (const list of body.querySelectorAll('ol')) {
    const items = itemsOf(list);
    const markers = writtenMarkers(items) ?? countedMarkers(list, items);
    if (markers) spellOut(list, markers);
    else startAtNumbers(list, items);
  }
  // Right behind another list, Markdown can only write "9)" for "9."
  for (const list of body.querySelectorAll<HTMLOListElement>('ol + ol')) {
    const before = list.previousElementSibling;
    const { marker: sign = '.' } = list.dataset;
    if (!(before instanceof HTMLOListElement) || (before.dataset.marker ?? '.') !== sign) continue;
    spellOut(
      list,
      itemsOf(list).map((_item, place) => `${list.start + place}${sign}`),
    );
  }
}

const itemsOf = (list: HTMLOListElement): HTMLLIElement[] =>
  [...list.children].filter((item) => item instanceof HTMLLIElement);

function spellOut(list: HTMLOListElement, markers: readonly string[]): void {
  itemsOf(list).forEach((item, place) => {
    const line = renamed(item, 'div');
    const marker = markers[place];
    if (marker) writeMarker(line, marker);
  });
  list.replaceWith(...list.childNodes);
}

/** Null when a list can have them. */
function writtenMarkers(items: HTMLLIElement[]): string[] | null {
  const markers = items.map((item) => item.dataset.written ?? '');
  const numbers = markers.map((marker) => NUMBER.exec(marker));
  const isHeading = items.some((item) =>
    item.querySelector(':scope > :is(h1, h2, h3, h4, h5, h6)'),
  );
  if (markers.some(Boolean) && (isHeading || !numbers.every(Boolean))) return markers;
  numbers.forEach((number, place) => {
    const [item, list] = [items[place], items[place]?.parentElement];
    if (!number || !item || !list) return;
    item.value = Number(number[1]);
    if (number[2] === ')') list.dataset.marker = ')';
  });
  return null;
}

function countedMarkers(list: HTMLOListElement, items: HTMLLIElement[]): string[] | null {
  const kind = items[0]?.style.listStyleType || list.style.listStyleType || list.type;
  const [, counter] = COUNTERS.find(([name]) => name.test(kind)) ?? [];
  if (!counter) return null;
  let next = list.start;
  return items.map((item) => {
    if (item.hasAttribute('value')) next = item.value;
    next += 1;
    return `${counter(next - 1)}.`;
  });
}

/** Markdown tells the first number alone: an item that counts anew begins a list of its own. */
function startAtNumbers(list: HTMLOListElement, items: HTMLLIElement[]): void {
  let [open, next] = [list, list.start];
  for (const item of items) {
    if (item.hasAttribute('value') && item.value !== next) {
      next = item.value;
      if (item !== open.firstElementChild) {
        const rest = document.createElement('ol');
        Object.assign(rest.dataset, open.dataset);
        while (item.nextSibling) rest.append(item.nextSibling);
        rest.prepend(item);
        open.after(rest);
        open = rest;
      }
      open.start = next;
    }
    next += 1;
  }
}
