import { expect, it } from 'vitest';
import { isSubmitShortcut, type KeyPress } from './submit-shortcut';

const enter: KeyPress = {
  key: 'Enter',
  ctrlKey: false,
  metaKey: false,
  shiftKey: false,
  altKey: false,
  isComposing: false,
  defaultPrevented: false,
};

it.each<[string, Partial<KeyPress>, boolean, boolean]>([
  ['Ctrl+Enter', { ctrlKey: true }, true, false],
  ['Cmd+Enter', { metaKey: true }, false, true],
  ['Ctrl+Cmd+Enter', { ctrlKey: true, metaKey: true }, false, false],
  ['Enter alone', {}, false, false],
  ['with Shift', { ctrlKey: true, shiftKey: true }, false, false],
  ['with Alt', { ctrlKey: true, altKey: true }, false, false],
  ['another key', { ctrlKey: true, key: 's' }, false, false],
  ['while composing text', { ctrlKey: true, isComposing: true }, false, false],
  ['handled already', { ctrlKey: true, defaultPrevented: true }, false, false],
])('tells whether the form is submitted by: %s', (_name, press, elsewhere, onMac) => {
  expect(isSubmitShortcut({ ...enter, ...press })).toBe(elsewhere);
  expect(isSubmitShortcut({ ...enter, ...press }, true)).toBe(onMac);
});
