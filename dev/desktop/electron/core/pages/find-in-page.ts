import type { EventEmitter } from 'node:events';
import type { WebFrameMain } from './frames';

/** Runs inside the page, so it may use nothing from outside itself. */
function findText(
  text: string,
  matchCase: boolean,
  wanted: number,
): { place: number; count: number } {
  const needle = matchCase ? text : text.toLowerCase();
  const ranges: Range[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const box = node.parentElement;
    if (!box || !box.checkVisibility() || /^(SCRIPT|STYLE)$/.test(box.tagName)) continue;
    const content = node.nodeValue ?? '';
    const hay = matchCase ? content : content.toLowerCase();
    for (let at = hay.indexOf(needle); at >= 0; at = hay.indexOf(needle, at + needle.length)) {
      const range = document.createRange();
      range.setStart(node, at);
      range.setEnd(node, at + needle.length);
      ranges.push(range);
    }
  }
  const count = ranges.length;
  if (count === 0) return { place: 0, count };
  const place = ((((wanted - 1) % count) + count) % count) + 1;
  const range = ranges[place - 1];
  const selection = getSelection();
  if (range && selection) {
    selection.removeAllRanges();
    selection.addRange(range);
    range.startContainer.parentElement?.scrollIntoView({ block: 'center' });
  }
  return { place, count };
}

const world = 'find-in-page';

/** Finds text in a page, match by match. */
export class FindInPage {
  readonly #frame: () => WebFrameMain;
  readonly #events: EventEmitter;
  #place = 0;
  #lastRequest = 0;

  constructor(frame: () => WebFrameMain, events: EventEmitter) {
    this.#frame = frame;
    this.#events = events;
  }

  /** `findNext: true` begins anew; false goes on from the present match. */
  find(text: string, options: Electron.FindInPageOptions = {}): number {
    if (!text) throw new Error('Must provide a non-empty search content');
    const requestId = ++this.#lastRequest;
    const { forward = true, findNext = false, matchCase = false } = options;
    if (findNext) this.#place = 1;
    else this.#place += forward ? 1 : -1;
    const call = `(${String(findText)})(${JSON.stringify(text)}, ${matchCase}, ${this.#place})`;
    this.#frame()
      .executeInWorld(world, call)
      .then((found) => {
        const { place, count } = (found ?? { place: 0, count: 0 }) as ReturnType<typeof findText>;
        // The next search may be on its way already.
        if (requestId === this.#lastRequest) this.#place = place;
        this.#events.emit(
          'found-in-page',
          {},
          {
            requestId,
            activeMatchOrdinal: place,
            matches: count,
            selectionArea: { x: 0, y: 0, width: 0, height: 0 },
            finalUpdate: true,
          },
        );
      })
      .catch(() => undefined);
    return requestId;
  }

  stop(action: 'clearSelection' | 'keepSelection' | 'activateSelection'): void {
    this.#place = 0;
    if (action !== 'clearSelection') return;
    this.#frame()
      .executeInWorld(world, 'getSelection().removeAllRanges()')
      .catch(() => undefined);
  }
}
