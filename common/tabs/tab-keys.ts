/** The tabbed window's own keys, as accelerators. */
export const TAB_SHORTCUTS = {
  find: 'CmdOrCtrl+F',
  findNext: 'CmdOrCtrl+G',
  findPrevious: 'Shift+CmdOrCtrl+G',
  reload: 'CmdOrCtrl+R',
  forceReload: 'CmdOrCtrl+Shift+R',
  actualSize: 'CmdOrCtrl+0',
  zoomIn: 'CmdOrCtrl+=',
  zoomOut: 'CmdOrCtrl+-',
  print: 'CmdOrCtrl+P',
  closeTab: 'CmdOrCtrl+W',
  startTimerForTab: 'CmdOrCtrl+Shift+Y',
  commandPalette: 'CmdOrCtrl+Shift+K',
} as const;

/** The keys of the commands that the strip runs itself. */
export const TAB_KEY_SHORTCUTS = {
  nextTab: 'Ctrl+Tab',
  previousTab: 'Ctrl+Shift+Tab',
  newTab: 'CmdOrCtrl+T',
  reopenTab: 'CmdOrCtrl+Shift+T',
  goToTab: (number: number) => `CmdOrCtrl+${number}`,
} as const;

export const MAC_QUIT_ACCELERATOR = 'Command+Q';

export const devToolsAccelerator = (isMac: boolean): string =>
  isMac ? 'Alt+Command+I' : 'Ctrl+Shift+I';

type Modifier = 'control' | 'alt' | 'shift' | 'command';

const MODIFIER_WORDS: Readonly<Record<string, Modifier | 'primary'>> = {
  cmdorctrl: 'primary',
  commandorcontrol: 'primary',
  ctrl: 'control',
  control: 'control',
  alt: 'alt',
  option: 'alt',
  altgr: 'alt',
  shift: 'shift',
  cmd: 'command',
  command: 'command',
  super: 'command',
  meta: 'command',
};

/** In the order in which they are written. */
const MODIFIERS: readonly { modifier: Modifier; glyph: string; word: string }[] = [
  { modifier: 'control', glyph: '⌃', word: 'Ctrl' },
  { modifier: 'alt', glyph: '⌥', word: 'Alt' },
  { modifier: 'shift', glyph: '⇧', word: 'Shift' },
  { modifier: 'command', glyph: '⌘', word: 'Win' },
];

const KEY_NAMES: Readonly<Record<string, string>> = {
  plus: '+',
  space: 'Space',
  escape: 'Esc',
  esc: 'Esc',
  return: 'Enter',
  enter: 'Enter',
  tab: 'Tab',
  backspace: 'Backspace',
  delete: 'Del',
  up: '↑',
  down: '↓',
  left: '←',
  right: '→',
};

/** "CmdOrCtrl+Shift+K" as the platform writes it: ⇧⌘K or Ctrl+Shift+K. Empty without a key. */
export function formatAccelerator(accelerator: string | null | undefined, isMac: boolean): string {
  const held = new Set<Modifier>();
  let key = '';
  // A "+" at the end is a key.
  for (const part of (accelerator ?? '').split(/\+(?=.)/).map((text) => text.trim())) {
    const modifier = MODIFIER_WORDS[part.toLowerCase()];
    if (modifier === 'primary') held.add(isMac ? 'command' : 'control');
    else if (modifier) held.add(modifier);
    else key = KEY_NAMES[part.toLowerCase()] ?? (part.length === 1 ? part.toUpperCase() : part);
  }
  if (!key) return '';
  const modifiers = MODIFIERS.filter(({ modifier }) => held.has(modifier));
  return isMac
    ? `${modifiers.map(({ glyph }) => glyph).join('')}${key}`
    : [...modifiers.map(({ word }) => word), key].join('+');
}
