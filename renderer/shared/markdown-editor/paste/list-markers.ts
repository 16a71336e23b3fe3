/*
 * Markdown numbers its lists with figures. Where another marker means something, as in a contract, it
 * stands as text before the line.
 */

/** The element that holds the first words of an item or paragraph. */
function firstLineOf(block: Element): Element {
  const first = [...block.childNodes].find(({ textContent }) => textContent?.trim());
  return first instanceof Element && first.matches('p, div') ? firstLineOf(first) : block;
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

/** Lists of "a., b." and "i., ii." become lines that begin so. */
export function spellOutMarkers(body: HTMLElement): void {
  for (const list of body.querySelectorAll('ol')) {
    const items = [...list.children].filter((item) => item instanceof HTMLLIElement);
    const kind = items[0]?.style.listStyleType || list.style.listStyleType || list.type;
    const [, counter] = COUNTERS.find(([name]) => name.test(kind)) ?? [];
    if (!counter) continue;
    let number = list.start;
    for (const item of items) {
      if (item.hasAttribute('value')) number = item.value;
      writeMarker(renamed(item, 'div'), `${counter(number)}.`);
      number += 1;
    }
    list.replaceWith(...list.childNodes);
  }
}
