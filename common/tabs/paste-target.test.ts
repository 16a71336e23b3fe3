// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { isEditablePasteTarget } from './paste-target';

it.each([
  ['<textarea></textarea>', true],
  ['<input>', true],
  ['<input type="EMAIL">', true],
  ['<input type="Checkbox">', false],
  ['<button>Save</button>', false],
  ['<p contenteditable="true"><b>Notes</b></p>', true],
  ['<p>Text</p>', false],
])('takes a paste into %s as text: %j', (markup, expected) => {
  document.body.innerHTML = markup;
  const deepest = document.body.querySelector(':not(:has(*))');
  expect(isEditablePasteTarget(deepest)).toBe(expected);
  const text = deepest?.firstChild;
  if (text) expect(isEditablePasteTarget(text)).toBe(expected);
});

it('finds nothing editable where there is nothing', () => {
  expect(isEditablePasteTarget(null)).toBe(false);
  expect(isEditablePasteTarget(document)).toBe(false);
});
