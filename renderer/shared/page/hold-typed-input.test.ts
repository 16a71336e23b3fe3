import { expect, it } from 'vitest';
import { holdTypedInput } from './hold-typed-input';

it('holds the page while a dialog is open in which somebody has typed', () => {
  holdTypedInput();
  document.body.innerHTML = '<input id="search" /><div role="dialog"><textarea></textarea></div>';
  const typeInto = (selector: string) =>
    document.querySelector(selector)?.dispatchEvent(new Event('input', { bubbles: true }));
  const holds = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

  typeInto('#search');
  expect(holds()).toBe(false);
  typeInto('textarea');
  expect(holds()).toBe(true);
  document.querySelector('[role="dialog"]')?.remove();
  expect(holds()).toBe(false);
});
