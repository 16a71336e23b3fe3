import { expect, it, vi } from 'vitest';
import { showFocused } from './show-focused';

it('shows what the keyboard goes to, and leaves the list alone when its window has the keyboard again', () => {
  const [card, other] = [document.createElement('button'), document.createElement('button')];
  document.body.append(card, other);
  document.addEventListener('focusin', showFocused);
  vi.spyOn(card, 'matches').mockReturnValue(true);
  card.scrollIntoView = vi.fn();
  card.focus();
  expect(card.scrollIntoView).toHaveBeenCalledTimes(1);
  // Another window, and back.
  for (const name of ['focusout', 'focusin']) {
    card.dispatchEvent(new FocusEvent(name, { bubbles: true }));
  }
  expect(card.scrollIntoView).toHaveBeenCalledTimes(1);
  other.focus();
  card.focus();
  expect(card.scrollIntoView).toHaveBeenCalledTimes(2);
});
