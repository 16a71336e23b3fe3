/** Does what a key would have done that was pressed before this page had the keyboard. */
export function typeKey(key: string): void {
  const target = document.activeElement ?? document.body;
  const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  if (!target.dispatchEvent(press) || !(target instanceof HTMLInputElement)) return;

  const { selectionStart, selectionEnd } = target;
  const end = selectionEnd ?? target.value.length;
  const start = selectionStart ?? end;
  if (key === 'Backspace')
    target.setRangeText('', start === end ? Math.max(start - 1, 0) : start, end);
  else if ([...key].length === 1) target.setRangeText(key, start, end, 'end');
  else return;
  target.dispatchEvent(new InputEvent('input', { bubbles: true }));
}
