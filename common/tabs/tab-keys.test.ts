import { expect, it } from 'vitest';
import { formatAccelerator } from './tab-keys';

it.each([
  ['CmdOrCtrl+Shift+K', '⇧⌘K', 'Ctrl+Shift+K'],
  ['CmdOrCtrl++', '⌘+', 'Ctrl++'],
  ['Super+Option+left', '⌥⌘←', 'Alt+Win+←'],
  ['Control + Command + f5', '⌃⌘f5', 'Ctrl+Win+f5'],
  ['Ctrl+Shift', '', ''],
  ['', '', ''],
  [undefined, '', ''],
])('writes %s as %s on macOS and as %s elsewhere', (accelerator, mac, other) => {
  expect(formatAccelerator(accelerator, true)).toBe(mac);
  expect(formatAccelerator(accelerator, false)).toBe(other);
});
