import { NUMBER, writeMarker } from './list-markers';
import { markAsTask } from './pasted-tasks';

/*
 * Word copies a list as paragraphs with painted markers and says in a style of its own what they
 * are: `mso-list: l0 level2 lfo1`.
 */
const PARAGRAPHS = ':is(p, h1, h2, h3, h4, h5, h6)[style*="mso-list"]';
const LEVEL = /mso-list:[^;"]*level(\d+)/;
const PAINTED_MARKER = '[style*="mso-list:Ignore" i], [style*="mso-list: Ignore" i]';

/** Boxes to tick, as signs and as letters of a font that has pictures for them. */
const BOXES = { open: '☐□❏❑', ticked: '☑☒' };
const PICTURE_FONT = '[style*="Wingdings" i]';
const PICTURED_BOXES = { open: 'oq¨\uF06F\uF071\uF0A8', ticked: 'þý\uF0FE\uF0FD' };

interface OpenList {
  level: number;
  list: HTMLElement;
}

/** Makes real lists of the paragraphs. A marker that no list has stays as text. */
export function restoreOfficeLists(body: HTMLElement): void {
  let open: OpenList[] = [];
  let previous: Element | null = null;
  for (const paragraph of body.querySelectorAll<HTMLElement>(PARAGRAPHS)) {
    const level = Number(LEVEL.exec(paragraph.getAttribute('style') ?? '')?.[1]);
    if (!level) continue;
    const isHeading = !paragraph.matches('p');
    if (isHeading || previous !== paragraph.previousElementSibling) open = [];

    const painted = paragraph.querySelector(PAINTED_MARKER);
    const marker = painted?.textContent.replace(/\s+/g, ' ').trim() ?? '';
    const list = isHeading ? null : listOf(marker, !!painted?.closest(PICTURE_FONT));
    painted?.remove();

    open = open.filter((other) =>
      other.level === level ? list && goesOn(other.list, list) : other.level < level,
    );
    const deepest = open.at(-1);
    const outerItem = deepest?.list.lastElementChild;
    if (!list) {
      if (marker) writeMarker(paragraph, marker);
      outerItem?.append(paragraph);
    } else {
      list.firstElementChild?.append(...paragraph.childNodes);
      if (deepest?.level === level) {
        deepest.list.append(...list.childNodes);
      } else {
        if (outerItem) outerItem.append(list);
        else paragraph.before(list);
        open.push({ level, list });
      }
      paragraph.remove();
    }
    previous = open[0]?.list ?? null;
  }
}

/** The list that a marker belongs to, with an empty item; null when no list has such a marker. */
function listOf(marker: string, isPictured: boolean): HTMLElement | null {
  const item = document.createElement('li');
  const [, start, sign] = NUMBER.exec(marker) ?? [];
  if (start) {
    const list = document.createElement('ol');
    list.start = Number(start);
    if (sign === ')') list.dataset.marker = sign;
    list.append(item);
    return list;
  }
  if ([...marker].length > 1 || /\d/.test(marker)) return null;
  const list = document.createElement('ul');
  list.append(item);
  const { open, ticked } = isPictured ? PICTURED_BOXES : BOXES;
  if (marker && (open + ticked).includes(marker)) markAsTask(item, ticked.includes(marker));
  return list;
}

/** Another kind of list right behind one is a list of its own, and so is one that counts anew. */
function goesOn(before: HTMLElement, next: HTMLElement): boolean {
  const isSameKind =
    before.tagName === next.tagName && before.dataset.marker === next.dataset.marker;
  if (!(before instanceof HTMLOListElement && next instanceof HTMLOListElement)) return isSameKind;
  return isSameKind && next.start === before.start + before.childElementCount;
}
