import { TYPED_INPUT_QUESTION } from '@common/shell/typed-input';
import { expect, it } from 'vitest';
import { holdTypedInput } from './hold-typed-input';

it('holds the page and a quit while a dialog is open in which somebody has typed', () => {
  holdTypedInput();
  document.body.innerHTML = '<input id="search" /><div role="dialog"><textarea></textarea></div>';
  const typeInto = (selector: string) =>
    document.querySelector(selector)?.dispatchEvent(new Event('input', { bubbles: true }));
  const holds = () =>
    ['beforeunload', TYPED_INPUT_QUESTION].map(
      (name) => !window.dispatchEvent(new Event(name, { cancelable: true })),
    );

  typeInto('#search');
  expect(holds()).toEqual([false, false]);
  typeInto('textarea');
  expect(holds()).toEqual([true, true]);
  document.querySelector('[role="dialog"]')?.remove();
  expect(holds()).toEqual([false, false]);
});
