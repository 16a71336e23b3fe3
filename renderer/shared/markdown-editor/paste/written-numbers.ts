import { firstLineOf } from './list-markers';

/*
 * LibreOffice's markup tells that a clause stands in a list, but neither "§ 4" nor "4.2", and writes
 * "1.1Works" in a heading. The plain text that comes along has the numbers as they look.
 */
const MAKER = 'meta[name="generator"][content^="LibreOffice"]';
const HEADING = ':is(h1, h2, h3, h4, h5, h6):not(li *)';

/** Notes in `data-written` of each item what stands before it in the plain text. */
export function readWrittenNumbers({ head, body }: Document, plainText: string): void {
  if (!head.querySelector(MAKER)) return;
  removeLineBehind(body);
  const lines = plainText.split(/\r?\n/);
  for (const block of body.querySelectorAll<HTMLElement>(`li, ${HEADING}`)) {
    const words = firstWordsOf(block);
    const isItem = block.matches('li');
    const place = lines.findIndex((line) =>
      isItem ? /^\s+\S/.test(line) && oneLine(line).endsWith(words) : isSame(line, words),
    );
    if (place < 0) continue;
    const [line = ''] = lines.splice(0, place + 1).slice(-1);
    if (isItem)
      block.dataset.written = oneLine(line)
        .slice(0, -words.length || undefined)
        .trim();
    else separateNumber(block, oneLine(line));
  }
}

const oneLine = (text: string): string => text.replace(/\s+/g, ' ').trim();

const isSame = (line: string, words: string): boolean =>
  line.replace(/\s/g, '') === words.replace(/\s/g, '');

/** Up to a line break, which ends the line in plain text too. */
function firstWordsOf(block: Element): string {
  const line = firstLineOf(block);
  const words = document.createRange();
  words.selectNodeContents(line);
  const lineBreak = line.querySelector('br');
  if (lineBreak) words.setEndBefore(lineBreak);
  return oneLine(words.toString());
}

function separateNumber(heading: Element, line: string): void {
  const words = oneLine(heading.textContent);
  const end = [...words].findIndex((sign, place) => sign !== line.charAt(place));
  const [first] = heading.childNodes;
  if (end < 1 || line.charAt(end) !== ' ' || !(first instanceof Text)) return;
  first.data = first.data.trimStart();
  if (first.length >= end) first.insertData(end, ' ');
}

/** Who selects whole lines takes the beginning of the next one along: a number without words. */
function removeLineBehind(body: HTMLElement): void {
  const last = [...body.querySelectorAll('li')].at(-1);
  if (!last || last.textContent.trim() || last.querySelector('img')) return;
  const list = last.parentElement;
  last.remove();
  if (!list?.childElementCount) list?.remove();
}
