import type { PageChannel } from '../electron/core/channel';
import { openPageChannel } from '../electron/core/engine';
import { dragsWindowAt } from '../electron/core/pages/drag-region';
import type { PagePlace, PointerPlace } from './protocol';

/** Runs inside the page, so it may use nothing from outside its own body. */
function readPlace(xShare: number, yShare: number): Omit<PointerPlace, 'drags'> {
  const x = xShare * innerWidth;
  const y = yShare * innerHeight;
  const element = document.elementFromPoint(x, y);
  if (!element) return { cursor: 'default', title: '' };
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
  const input = element.closest('input');
  // Dates and times open their picker at the sign on their right, a colour wherever it is pressed.
  const SIGN = 30;
  const isOnSign =
    input?.type === 'color' ||
    (/^(date|time|month|week|datetime-local)$/.test(input?.type ?? '') &&
      x > (input?.getBoundingClientRect().right ?? 0) - SIGN);
  const picked = input && isOnSign && !input.disabled && !input.readOnly ? input : undefined;
  const field = (opensList ? list : picked)?.getBoundingClientRect();
  return {
    cursor,
    title: titled?.getAttribute('title') ?? '',
    choices: opensList
      ? [...list.options].map(({ label, disabled, selected }) => ({ label, disabled, selected }))
      : undefined,
    picker: picked && {
      type: picked.type,
      value: picked.value,
      min: picked.min,
      max: picked.max,
      step: picked.step,
    },
    field: field && {
      x: field.x / innerWidth,
      y: field.y / innerHeight,
      width: field.width / innerWidth,
      height: field.height / innerHeight,
    },
  };
}

/** Runs inside the page: does what choosing in the field's own pop-up does. */
function chooseInField(xShare: number, yShare: number, choice: number | string): void {
  const field = document
    .elementFromPoint(xShare * innerWidth, yShare * innerHeight)
    ?.closest<HTMLSelectElement | HTMLInputElement>('select, input');
  if (!field) return;
  field.focus();
  const before = field.value;
  if (typeof choice === 'number') (field as HTMLSelectElement).selectedIndex = choice;
  else field.value = choice;
  if (field.value === before) return;
  for (const name of ['input', 'change']) field.dispatchEvent(new Event(name, { bubbles: true }));
}

const channels = new Map<string, Promise<PageChannel>>();

async function runInPage<Args extends (number | string)[], Result>(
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
      expression: `(${script.toString()})(${args.map((arg) => JSON.stringify(arg)).join(', ')})`,
      returnByValue: true,
    });
    return result.value;
  } catch (error) {
    // The page is gone; a page under the same id would need a channel of its own.
    channels.delete(targetId);
    throw error;
  }
}

export async function pointerPlace({ targetId, x, y }: PagePlace): Promise<PointerPlace> {
  const [place, drags] = await Promise.all([
    runInPage(targetId, readPlace, [x, y]),
    runInPage(targetId, dragsWindowAt, [x, y]),
  ]);
  return { ...place, drags };
}

export const choose = ({ targetId, x, y }: PagePlace, choice: number | string): Promise<void> =>
  runInPage(targetId, chooseInField, [x, y, choice]);
