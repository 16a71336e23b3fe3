import { expect, it } from 'vitest';
import { acceleratorFromKeyEvent, describeAccelerator } from './accelerator';

const mac = { isMac: true };
const french = {
  layout: new Map([
    ['KeyQ', 'a'],
    ['KeyA', 'q'],
    ['Semicolon', 'm'],
    ['KeyM', ','],
    ['Digit2', 'é'],
    ['Numpad5', '5'],
  ]),
};
const russian = { layout: new Map([['KeyA', 'ф']]) };
const control = { ctrlKey: true };

it.each([
  [{ code: 'KeyL', metaKey: true, altKey: true }, mac, 'CommandOrControl+Alt+L'],
  [{ code: 'KeyK', metaKey: true, ctrlKey: true }, mac, 'CommandOrControl+Control+K'],
  [{ code: 'F5', ...control, shiftKey: true }, {}, 'CommandOrControl+Shift+F5'],
  [{ code: 'Numpad5', altKey: true }, {}, 'Alt+num5'],
  [{ code: 'ArrowUp', metaKey: true }, {}, 'Super+Up'],
  [{ key: 'k', ...control }, {}, 'CommandOrControl+K'],
  [{ code: 'KeyK', shiftKey: true }, {}, undefined],
  [{ code: 'KeyK' }, {}, undefined],
  [{ code: 'ControlLeft', key: 'Control', ...control }, {}, undefined],
  [{ code: 'toString', ...control }, {}, undefined],
  // What the key types counts, but on macOS its place.
  [{ code: 'KeyQ', ...control }, french, 'CommandOrControl+A'],
  [{ code: 'Semicolon', ...control }, french, 'CommandOrControl+M'],
  [{ code: 'KeyM', ...control }, french, 'CommandOrControl+,'],
  [{ code: 'Digit2', ...control }, french, 'CommandOrControl+2'],
  [{ code: 'Numpad5', ...control }, french, 'CommandOrControl+num5'],
  [{ code: 'KeyQ', metaKey: true }, { ...french, ...mac }, 'CommandOrControl+Q'],
  [{ code: 'KeyA', ...control }, russian, 'CommandOrControl+A'],
])('%o, %o: %s', (press, options, accelerator) => {
  expect(acceleratorFromKeyEvent(press, options)).toBe(accelerator);
});

it('shows the keys as the keyboard names them', () => {
  expect(describeAccelerator('CommandOrControl+Alt+L')).toEqual(['Ctrl', 'Alt', 'L']);
  expect(describeAccelerator('CommandOrControl+Control+K', mac)).toEqual(['⌘', '⌃', 'K']);
  expect(describeAccelerator('')).toEqual([]);
});
