/** Every other key that a global shortcut may have, by its place on the keyboard. */
const NAMED_KEYS: Readonly<Record<string, string>> = {
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ArrowUp: 'Up',
  AudioVolumeDown: 'VolumeDown',
  AudioVolumeMute: 'VolumeMute',
  AudioVolumeUp: 'VolumeUp',
  Backquote: '`',
  Backslash: '\\',
  Backspace: 'Backspace',
  BracketLeft: '[',
  BracketRight: ']',
  Comma: ',',
  Delete: 'Delete',
  End: 'End',
  Enter: 'Return',
  Equal: '=',
  Escape: 'Escape',
  Home: 'Home',
  Insert: 'Insert',
  MediaPlayPause: 'MediaPlayPause',
  MediaStop: 'MediaStop',
  MediaTrackNext: 'MediaNextTrack',
  MediaTrackPrevious: 'MediaPreviousTrack',
  Minus: '-',
  NumLock: 'Numlock',
  NumpadAdd: 'numadd',
  NumpadDecimal: 'numdec',
  NumpadDivide: 'numdiv',
  NumpadEnter: 'Return',
  NumpadMultiply: 'nummult',
  NumpadSubtract: 'numsub',
  PageDown: 'PageDown',
  PageUp: 'PageUp',
  Period: '.',
  PrintScreen: 'PrintScreen',
  Quote: "'",
  ScrollLock: 'Scrolllock',
  Semicolon: ';',
  Slash: '/',
  Space: 'Space',
  Tab: 'Tab',
};

/** What the keys of the person's keyboard type, by their place. */
export type KeyboardLayout = ReadonlyMap<string, string>;

/** The key's name in an accelerator; nothing for modifiers and for keys that can't be registered. */
export function keyFromCode(code: unknown): string | undefined {
  if (typeof code !== 'string') return undefined;
  const letterOrDigit = /^(?:Key([A-Z])|Digit(\d))$/.exec(code);
  if (letterOrDigit) return letterOrDigit[1] ?? letterOrDigit[2];
  const padDigit = /^Numpad(\d)$/.exec(code);
  if (padDigit) return `num${padDigit[1]}`;
  if (/^F([1-9]|1\d|2[0-4])$/.test(code)) return code;
  return Object.hasOwn(NAMED_KEYS, code) ? NAMED_KEYS[code] : undefined;
}

type KeyPress = Partial<
  Pick<KeyboardEvent, 'metaKey' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'code' | 'key'>
>;

interface KeyOptions {
  isMac?: boolean;
  layout?: KeyboardLayout;
}

/**
 * Windows and Linux find a registered letter by what the key types, macOS by its place: there a key
 * keeps its name whatever the layout.
 */
function keyOf({ code = '', key = '' }: KeyPress, { isMac, layout }: KeyOptions) {
  const typed = isMac ? undefined : layout?.get(code);
  if (typed && /^[a-z]$/i.test(typed)) return typed.toUpperCase();
  const isWritten = /^(Key|Comma|Period|Semicolon|Quote|Slash|Minus|Equal|Bracket|Back[qs])/.test(
    code,
  );
  if (typed && isWritten && Object.values(NAMED_KEYS).includes(typed)) return typed;
  return keyFromCode(code) ?? (!code && /^[a-z\d]$/i.test(key) ? key.toUpperCase() : undefined);
}

/** The shortcut that was pressed, or nothing while it isn't one: a key with more than Shift. */
export function acceleratorFromKeyEvent(
  press: KeyPress | null | undefined,
  options: KeyOptions = {},
): string | undefined {
  if (!press) return undefined;
  const { isMac = false } = options;
  const modifiers = [
    (isMac ? press.metaKey : press.ctrlKey) && 'CommandOrControl',
    isMac ? press.ctrlKey && 'Control' : press.metaKey && 'Super',
    press.shiftKey && 'Shift',
    press.altKey && 'Alt',
  ].filter((name): name is string => typeof name === 'string');
  const key = keyOf(press, options);
  if (!key || modifiers.every((name) => name === 'Shift')) return undefined;
  return [...modifiers, key].join('+');
}

/** [on macOS, elsewhere] */
const SHOWN_PARTS: Readonly<Record<string, readonly [string, string]>> = {
  CommandOrControl: ['⌘', 'Ctrl'],
  CmdOrCtrl: ['⌘', 'Ctrl'],
  Command: ['⌘', 'Ctrl'],
  Cmd: ['⌘', 'Ctrl'],
  Meta: ['⌘', 'Win'],
  Super: ['⌘', 'Win'],
  Control: ['⌃', 'Ctrl'],
  Ctrl: ['⌃', 'Ctrl'],
  Alt: ['⌥', 'Alt'],
  Option: ['⌥', 'Alt'],
  AltGr: ['AltGr', 'AltGr'],
  Shift: ['⇧', 'Shift'],
};

/** The key caps of a shortcut, as the person's keyboard names them. */
export function describeAccelerator(
  accelerator: string | null | undefined,
  { isMac = false }: { isMac?: boolean } = {},
): string[] {
  const parts = (accelerator ?? '').split('+').filter(Boolean);
  return parts.map((part) =>
    Object.hasOwn(SHOWN_PARTS, part) ? (SHOWN_PARTS[part]?.[isMac ? 0 : 1] ?? part) : part,
  );
}
