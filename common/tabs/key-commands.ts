import { commandLetter } from '../keys/command-letter';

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
  'close-tab',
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

/** The modifiers of the platform's own commands. */
const chordsOf = (isMac: boolean) =>
  isMac
    ? { plain: 'meta', withShift: 'shift+meta' }
    : { plain: 'control', withShift: 'control+shift' };

type LetterCommand = 'new-tab' | 'reopen-closed-tab' | 'close-tab';

function letterCommand(press: KeyPress, isMac: boolean): LetterCommand | null {
  const { plain, withShift } = chordsOf(isMac);
  const held = heldModifiers(press);
  if (held === withShift) return isLetter(press, 't') ? 'reopen-closed-tab' : null;
  if (held !== plain) return null;
  if (isLetter(press, 't')) return 'new-tab';
  return isLetter(press, 'w') ? 'close-tab' : null;
}

/** What a key does to the strip's tabs; null for the page's own keys. */
export function tabKeyCommand(press: KeyPress, isMac: boolean): TabKeyCommand | null {
  if (press.type !== 'keyDown') return null;
  const steps = isMac ? MAC_STEP_KEYS : STEP_KEYS;
  const held = heldModifiers(press);
  // With Shift a bracket is another character, so it is known by its place on the keyboard.
  const step = steps[`${held}+${press.key}`] ?? steps[`${held}+${press.code}`];
  if (step) return { command: step };

  const command = letterCommand(press, isMac);
  if (command) return press.isAutoRepeat ? { command, repeat: true } : { command };

  const digit = held === chordsOf(isMac).plain ? digitOf(press) : 0;
  if (digit === 9) return { command: 'last-tab' };
  return digit > 0 ? { command: 'go-to-tab', index: digit - 1 } : null;
}

/** The keys that open and close the command palette. */
export function isPaletteChord(press: KeyPress, isMac: boolean): boolean {
  const isHeld = heldModifiers(press) === chordsOf(isMac).withShift;
  return press.type === 'keyDown' && isHeld && isLetter(press, 'k');
}

/** The key that goes from the page to the tabs, and back, as in every browser. */
export const isPaneKey = (press: KeyPress): boolean =>
  press.type === 'keyDown' && press.key === 'F6' && heldModifiers(press) === '';

/** The keys that load the page again, with or without what the browser keeps of it. */
export const isReloadChord = (press: KeyPress, isMac: boolean): boolean =>
  isChordOf('r', press, isMac);

/** The keys that paste, with or without the look of what was copied. */
export const isPasteChord = (press: KeyPress, isMac: boolean): boolean =>
  isChordOf('v', press, isMac);

function isChordOf(letter: string, press: KeyPress, isMac: boolean): boolean {
  const isHeld = Object.values(chordsOf(isMac)).includes(heldModifiers(press));
  return press.type === 'keyDown' && isHeld && isLetter(press, letter);
}

function heldModifiers(press: KeyPress): string {
  const modifiers = ['control', 'alt', 'shift', 'meta'] as const;
  return modifiers.filter((modifier) => press[modifier]).join('+');
}

const isLetter = (press: KeyPress, letter: string): boolean => commandLetter(press) === letter;

/** 0 for any other key. Some layouts have digits only with Shift: there the place counts. */
function digitOf({ key, code }: KeyPress): number {
  return Number(/^Digit([1-9])$/.exec(code)?.[1] ?? /^[1-9]$/.exec(key)?.[0] ?? 0);
}
