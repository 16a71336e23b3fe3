import { expect, it } from 'vitest';
import { isPaletteChord, isReloadChord, tabKeyCommand, type KeyPress } from './key-commands';

/** "control+shift+T" pressed on a Latin keyboard. */
function press(keys: string, more: Partial<KeyPress> = {}): KeyPress {
  const parts = keys.split('+');
  const key = parts.pop() ?? '';
  const code = /^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key;
  return {
    type: 'keyDown',
    key,
    code,
    control: parts.includes('control'),
    alt: parts.includes('alt'),
    shift: parts.includes('shift'),
    meta: parts.includes('meta'),
    isAutoRepeat: false,
    ...more,
  };
}

const both = [false, true];
const russianT = { key: 'е', code: 'KeyT' };
const dvorakY = { key: 'y', code: 'KeyT' };

it.each<[string, boolean[], string | null, Partial<KeyPress>?]>([
  ['control+Tab', both, 'next-tab'],
  ['control+shift+Tab', both, 'previous-tab'],
  ['control+alt+Tab', both, null],
  ['control+PageDown', both, 'next-tab'],
  ['control+PageUp', both, 'previous-tab'],
  ['control+shift+PageUp', both, null],
  ['alt+meta+ArrowRight', [true], 'next-tab'],
  ['alt+meta+ArrowLeft', [true], 'previous-tab'],
  ['alt+meta+ArrowLeft', [false], null],
  ['shift+meta+}', [true], 'next-tab', { code: 'BracketRight' }],
  ['shift+meta+{', [true], 'previous-tab', { code: 'BracketLeft' }],
  ['control+t', [false], 'new-tab'],
  ['control+t', [true], null],
  ['meta+t', [true], 'new-tab'],
  ['meta+t', [false], null],
  ['control+shift+T', [false], 'reopen-closed-tab'],
  ['meta+shift+T', [true], 'reopen-closed-tab'],
  ['control+w', [false], 'close-tab'],
  ['control+w', [true], null],
  ['meta+w', [true], 'close-tab'],
  ['control+shift+W', [false], null],
  ['control+meta+t', both, null],
  ['control+t', [false], 'new-tab', russianT],
  ['control+t', [false], null, dvorakY],
  ['control+9', [false], 'last-tab'],
  ['meta+9', [true], 'last-tab'],
  ['control+0', [false], null],
  ['t', both, null],
  ['control+t', [false], null, { type: 'keyUp' }],
])('takes %s (mac: %j) for %s', (keys, systems, command, more) => {
  for (const isMac of systems) {
    expect(tabKeyCommand(press(keys, more), isMac)?.command ?? null).toBe(command);
  }
});

it('counts the tabs to go to from 0, also where digits need Shift to be typed', () => {
  const goTo = (index: number) => ({ command: 'go-to-tab', index });
  expect(tabKeyCommand(press('control+1'), false)).toEqual(goTo(0));
  expect(tabKeyCommand(press('meta+8', { code: 'Numpad8' }), true)).toEqual(goTo(7));
  expect(tabKeyCommand(press('control+é', { code: 'Digit2' }), false)).toEqual(goTo(1));
});

it('tells a key that is held down', () => {
  const held = press('control+shift+T', { isAutoRepeat: true });
  expect(tabKeyCommand(held, false)).toEqual({ command: 'reopen-closed-tab', repeat: true });
});

it.each([
  ['control+shift+K', false, true],
  ['shift+meta+K', true, true],
  ['control+shift+K', true, false],
  ['control+alt+shift+K', false, false],
  ['control+k', false, false],
])('%s (mac: %j) is the palette’s chord: %j', (keys, isMac, expected) => {
  expect(isPaletteChord(press(keys), isMac)).toBe(expected);
});

it.each([
  ['control+r', false, true],
  ['control+shift+R', false, true],
  ['meta+r', true, true],
  ['control+r', true, false],
  ['r', false, false],
])('%s (mac: %j) loads the page again: %j', (keys, isMac, expected) => {
  expect(isReloadChord(press(keys), isMac)).toBe(expected);
});
