/*
 * Word copies a list as paragraphs with painted bullets and says in a style of its own what they
 * are: `mso-list: l0 level2 lfo1`.
 */
const LEVEL = /mso-list:[^;"]*level(\d+)/;
const PAINTED_MARKER = '[style*="mso-list:Ignore" i], [style*="mso-list: Ignore" i]';
const NUMBER = /^\s*(?:\d+|[a-z]|[ivxlc]+)[.)]/i;

interface OpenList {
  level: number;
  list: HTMLElement;
}

/** Makes real lists of the paragraphs. */
export function restoreOfficeLists(body: HTMLElement): void {
  let open: OpenList[] = [];
  let previous: Element | null = null;
  for (const paragraph of [...body.querySelectorAll<HTMLElement>('p[style*="mso-list"]')]) {
    const [, level] = LEVEL.exec(paragraph.getAttribute('style') ?? '') ?? [];
    if (!level) continue;
    if (previous !== paragraph.previousElementSibling) open = [];
    const marker = paragraph.querySelector(PAINTED_MARKER);
    const isNumbered = NUMBER.test(marker?.textContent ?? '');
    marker?.remove();

    const item = document.createElement('li');
    item.append(...paragraph.childNodes);
    const kind = isNumbered ? 'ol' : 'ul';
    // A bullet list right behind a numbered one is a list of its own.
    open = open.filter(({ level: other, list }) =>
      other === Number(level) ? list.matches(kind) : other < Number(level),
    );
    const deepest = open.at(-1);
    if (deepest?.level === Number(level)) {
      deepest.list.append(item);
      paragraph.remove();
    } else {
      const list = document.createElement(kind);
      list.append(item);
      const parent = deepest?.list.lastElementChild;
      if (parent) {
        parent.append(list);
        paragraph.remove();
      } else {
        paragraph.replaceWith(list);
      }
      open.push({ level: Number(level), list });
    }
    previous = open[0]?.list ?? null;
  }
}
