import type { PageChannel } from '../electron/core/channel';
import { openPageChannel } from '../electron/core/engine';
import type { PagePlace, PointerPlace } from './protocol';

/** Runs inside the page, so it may use nothing from outside its own body. */
function readPlace(xShare: number, yShare: number): PointerPlace {
  const x = xShare * innerWidth;
  const y = yShare * innerHeight;
  const element = document.elementFromPoint(x, y);
  if (!element) return { cursor: 'default', drags: false, title: '' };
  const style = getComputedStyle(element);
  let cursor = style.cursor;
  if (cursor === 'auto') {
    // "auto" means a text cursor over text that can be selected.
    const text = document.caretPositionFromPoint(x, y)?.offsetNode;
    const range = document.createRange();
    let isOverText = false;
    if (text?.nodeType === Node.TEXT_NODE && style.userSelect !== 'none') {
      range.selectNodeContents(text);
      isOverText = [...range.getClientRects()].some(
        (box) => x >= box.left && x <= box.right && y >= box.top && y <= box.bottom,
      );
    }
    cursor = isOverText ? 'text' : 'default';
  }
  const titled = element.closest('[title]');
  const list = element.closest('select');
  const opensList = list && !list.disabled && !list.multiple && list.size <= 1;
  return {
    cursor,
    drags: style.getPropertyValue('-webkit-app-region') === 'drag',
    title: titled?.getAttribute('title') ?? '',
    choices: opensList
      ? [...list.options].map(({ label, disabled, selected }) => ({ label, disabled, selected }))
      : undefined,
  };
}

/** Runs inside the page: does what choosing from the list's own pop-up does. */
function chooseOption(xShare: number, yShare: number, index: number): void {
  const list = document
    .elementFromPoint(xShare * innerWidth, yShare * innerHeight)
    ?.closest('select');
  if (!list) return;
  list.focus();
  if (list.selectedIndex === index) return;
  list.selectedIndex = index;
  for (const name of ['input', 'change']) list.dispatchEvent(new Event(name, { bubbles: true }));
}

const channels = new Map<string, Promise<PageChannel>>();

async function runInPage<Args extends number[], Result>(
  targetId: string,
  script: (...args: Args) => Result,
  args: Args,
): Promise<Result> {
  const channel = channels.get(targetId) ?? openPageChannel(targetId);
  channels.set(targetId, channel);
  try {
    const { result } = await (
      await channel
    ).send<{ result: { value: Result } }>('Runtime.evaluate', {
      expression: `(${script.toString()})(${args.join(', ')})`,
      returnByValue: true,
    });
    return result.value;
  } catch (error) {
    // The page is gone; a page under the same id would need a channel of its own.
    channels.delete(targetId);
    throw error;
  }
}

export const pointerPlace = ({ targetId, x, y }: PagePlace): Promise<PointerPlace> =>
  runInPage(targetId, readPlace, [x, y]);

export const chooseInList = ({ targetId, x, y }: PagePlace, index: number): Promise<void> =>
  runInPage(targetId, chooseOption, [x, y, index]);
