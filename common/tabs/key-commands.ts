/** A key as the main process hears it before the page does. */
export interface KeyPress {
  type: string;
  key: string;
  code: string;
  control: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
  isAutoRepeat: boolean;
}

export const TAB_KEY_COMMANDS = [
  'next-tab',
  'previous-tab',
  'go-to-tab',
  'last-tab',
  'new-tab',
  'reopen-closed-tab',
] as const;

export interface TabKeyCommand {
  command: (typeof TAB_KEY_COMMANDS)[number];
  /** Of the tab to go to, from 0. */
  index?: number;
  /** The key is being held down. */
  repeat?: boolean;
}

type StepKeys = Readonly<Record<string, 'next-tab' | 'previous-tab'>>;

const STEP_KEYS: StepKeys = {
  'control+Tab': 'next-tab',
  'control+shift+Tab': 'previous-tab',
  'control+PageDown': 'next-tab',
  'control+PageUp': 'previous-tab',
};

const MAC_STEP_KEYS: StepKeys = {
  ...STEP_KEYS,
  'alt+meta+ArrowRight': 'next-tab',
  'alt+meta+ArrowLeft': 'previous-tab',
  'shift+meta+BracketRight': 'next-tab',
  'shift+meta+BracketLeft': 'previous-tab',
};

/** What a key does to the strip's tabs; null for the page's own keys. */
export function tabKeyCommand(press: KeyPress, isMac: boolean): TabKeyCommand | null {
  if (press.type !== 'keyDown') return null;
  const steps = isMac ? MAC_STEP_KEYS : STEP_KEYS;
  const held = heldModifiers(press);
  // With Shift a bracket is another character, so it is known by its place on the keyboard.
  const step = steps[`${held}+${press.key}`] ?? steps[`${held}+${press.code}`];
  if (step) return { command: step };

  const primary = isMac ? 'meta' : 'control';
  const withShift = isMac ? 'shift+meta' : 'control+shift';
  if (isLetter(press, 't') && (held === primary || held === withShift)) {
    const command = held === primary ? 'new-tab' : 'reopen-closed-tab';
    return press.isAutoRepeat ? { command, repeat: true } : { command };
  }
  const digit = held === primary ? digitOf(press) : 0;
  if (digit === 9) return { command: 'last-tab' };
  return digit > 0 ? { command: 'go-to-tab', index: digit - 1 } : null;
}

/** The keys that open and close the command palette. */
export function isPaletteChord(press: KeyPress, isMac: boolean): boolean {
  const chord = isMac ? 'shift+meta' : 'control+shift';
  return press.type === 'keyDown' && heldModifiers(press) === chord && isLetter(press, 'k');
}

function heldModifiers(press: KeyPress): string {
  const modifiers = ['control', 'alt', 'shift', 'meta'] as const;
  return modifiers.filter((modifier) => press[modifier]).join('+');
}

/**
 * Layouts without Latin letters have the command where a Latin keyboard has the letter. On others
 * that place can be another letter, which has its own meaning.
 */
function isLetter({ key, code }: KeyPress, letter: string): boolean {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase() === letter;
  return code === `Key${letter.toUpperCase()}`;
}

/** 0 for any other key. Some layouts have digits only with Shift: there the place counts. */
function digitOf({ key, code }: KeyPress): number {
  return Number(/^Digit([1-9])$/.exec(code)?.[1] ?? /^[1-9]$/.exec(key)?.[0] ?? 0);
}
