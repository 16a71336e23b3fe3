import { expect, it } from 'vitest';
import { shortcutFor } from './keyboard-shortcuts';

const at = { isTyping: false, isOnControl: false, isDialogOpen: false };
const press = (keys: string, code = '') => ({
  key: keys.split(' ').at(-1)?.replace('Space', ' ') ?? '',
  code,
  ctrlKey: keys.includes('Ctrl'),
  metaKey: keys.includes('Cmd'),
  shiftKey: keys.includes('Shift'),
  altKey: keys.includes('Alt'),
});

it.each([
  ['Space', 'toggle-timer'],
  ['Delete', 'delete'],
  ['Ctrl a', 'select-all'],
  ['Ctrl Shift M', 'toggle-compact'],
  ['Ctrl Shift a', undefined],
  ['Alt ArrowDown', undefined],
  // Where the keyboard writes Cyrillic.
  ['Ctrl ы', 'log-time', 'KeyS'],
  // On Dvorak.
  ['Cmd ,', undefined, 'KeyW'],
])('reads %s', (keys, name, code?: string) => {
  expect(shortcutFor(press(keys, code), at)).toBe(name);
});

it('leaves keys to text fields and dialogs, but for those that work anywhere', () => {
  const found = (where: object) =>
    ['Space', 'Backspace', 'Cmd f', 'ArrowUp', 'Cmd w', 'Shift Escape']
      .map((keys) => shortcutFor(press(keys), { ...at, ...where }))
      .filter(Boolean);
  expect(found({ isTyping: true })).toEqual(['search']);
  // A focused button keeps the key that presses it.
  expect(found({ isOnControl: true })).toEqual(expect.not.arrayContaining(['toggle-timer']));
  expect(found({})).toContain('toggle-timer');
  expect(found({ isDialogOpen: true })).toEqual(['hide', 'developer-tools']);
});
