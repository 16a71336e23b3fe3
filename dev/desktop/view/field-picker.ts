import type { PagePicker } from '../server/protocol';
import type { Rectangle } from '../electron/core/window-controls';
import { element, part } from './element';

/**
 * Opens the person's own browser's picker for a date, time or colour over a page's field: the one of
 * the page is in no picture.
 */
export function openPicker(
  { type, value, min, max, step }: PagePicker,
  { x, y, width, height }: Rectangle,
  choose: (value: string) => void,
): void {
  const field = Object.assign(element('input'), { type, min, max, step, value });
  field.className = 'picker';
  Object.assign(field.style, {
    left: `${x}px`,
    top: `${y}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
  const close = (): void => field.blur();
  field.addEventListener('input', () => choose(field.value));
  // The picker takes the keys as long as it is open; those after it belong to the app.
  field.addEventListener('keydown', (event) => {
    event.preventDefault();
    close();
    part('keys').dispatchEvent(new KeyboardEvent(event.type, event));
  });
  addEventListener('pointerdown', close, { capture: true });
  field.addEventListener('blur', () => {
    removeEventListener('pointerdown', close, { capture: true });
    field.remove();
    part('keys').focus({ preventScroll: true });
  });
  document.body.append(field);
  field.focus({ preventScroll: true });
  field.showPicker();
}
