/** A key press as the text of an accelerator names it, and as a page's input event reports it. */
export interface KeyStroke {
  control: boolean;
  alt: boolean;
  altGraph: boolean;
  shift: boolean;
  meta: boolean;
  /** Upper-case name of the key by what it types without Shift: "A", "F5", "=", "ARROWUP". */
  key: string;
}

const SIGNS = '~!@#$%^&*()_+{}|:"<>?';
const SIGN_KEYS = "`1234567890-=[]\\;',./";

/** The key that a sign is on, which takes Shift; undefined for what is typed without. */
function keyOfSign(sign: string): string | undefined {
  return sign.length === 1 ? SIGN_KEYS[SIGNS.indexOf(sign)] : undefined;
}

const namedKeys: Record<string, string> = {
  PLUS: '+',
  SPACE: ' ',
  RETURN: 'ENTER',
  ENTER: 'ENTER',
  ESC: 'ESCAPE',
  ESCAPE: 'ESCAPE',
  UP: 'ARROWUP',
  DOWN: 'ARROWDOWN',
  LEFT: 'ARROWLEFT',
  RIGHT: 'ARROWRIGHT',
  TAB: 'TAB',
  BACKSPACE: 'BACKSPACE',
  DELETE: 'DELETE',
  INSERT: 'INSERT',
  HOME: 'HOME',
  END: 'END',
  PAGEUP: 'PAGEUP',
  PAGEDOWN: 'PAGEDOWN',
  CAPSLOCK: 'CAPSLOCK',
  NUMLOCK: 'NUMLOCK',
  SCROLLLOCK: 'SCROLLLOCK',
  PRINTSCREEN: 'PRINTSCREEN',
  VOLUMEUP: 'AUDIOVOLUMEUP',
  VOLUMEDOWN: 'AUDIOVOLUMEDOWN',
  VOLUMEMUTE: 'AUDIOVOLUMEMUTE',
  MEDIANEXTTRACK: 'MEDIATRACKNEXT',
  MEDIAPREVIOUSTRACK: 'MEDIATRACKPREVIOUS',
  MEDIASTOP: 'MEDIASTOP',
  MEDIAPLAYPAUSE: 'MEDIAPLAYPAUSE',
  NUMADD: 'NUMPADADD',
  NUMSUB: 'NUMPADSUBTRACT',
  NUMMULT: 'NUMPADMULTIPLY',
  NUMDIV: 'NUMPADDIVIDE',
  NUMDEC: 'NUMPADDECIMAL',
};

type Modifier = 'control' | 'alt' | 'altGraph' | 'shift' | 'meta';

function modifierNamed(name: string, platform: string): Modifier | undefined {
  switch (name) {
    case 'COMMANDORCONTROL':
    case 'CMDORCTRL':
      return platform === 'darwin' ? 'meta' : 'control';
    case 'COMMAND':
    case 'CMD':
    case 'SUPER':
    case 'META':
      return 'meta';
    case 'CONTROL':
    case 'CTRL':
      return 'control';
    case 'ALT':
    case 'OPTION':
      return 'alt';
    case 'ALTGR':
      return 'altGraph';
    case 'SHIFT':
      return 'shift';
    default:
      return undefined;
  }
}

function keyNamed(name: string): string | undefined {
  if (/^F([1-9]|1\d|2[0-4])$/.test(name)) return name;
  const numpad = /^NUM(\d)$/.exec(name);
  if (numpad) return `NUMPAD${numpad[1]}`;
  // Accelerators are plain ASCII: one letter, digit or sign.
  if (/^[\x21-\x7e]$/.test(name)) return name;
  return namedKeys[name];
}

/** Undefined for text that is no accelerator. */
export function parseAccelerator(
  text: string,
  platform: string = process.platform,
): KeyStroke | undefined {
  const stroke: KeyStroke = {
    control: false,
    alt: false,
    altGraph: false,
    shift: false,
    meta: false,
    key: '',
  };
  for (const part of text.split('+')) {
    const name = part.trim().toUpperCase();
    const modifier = modifierNamed(name, platform);
    if (modifier) {
      stroke[modifier] = true;
      continue;
    }
    const key = keyNamed(name);
    if (!key) return undefined;
    // "Plus" is Shift and the key of "=". Of several keys the last one counts.
    const signKey = keyOfSign(key);
    stroke.shift ||= signKey !== undefined;
    stroke.key = signKey ?? key;
  }
  return stroke.key ? stroke : undefined;
}

export function sameStroke(one: KeyStroke, other: KeyStroke): boolean {
  return (
    one.key === other.key &&
    one.control === other.control &&
    one.alt === other.alt &&
    one.altGraph === other.altGraph &&
    one.shift === other.shift &&
    one.meta === other.meta
  );
}

export type PressedKey = Pick<
  Electron.Input,
  'key' | 'code' | 'control' | 'alt' | 'shift' | 'meta'
> & { altGraph?: boolean };

/**
 * The accelerators that one key press can mean. Alt changes the letter that a key types, so the
 * key's own place counts as well.
 */
export function strokesOf(input: PressedKey): KeyStroke[] {
  const { control, alt, altGraph = false, shift, meta } = input;
  const place = /^(?:Key|Digit)([A-Z0-9])$/.exec(input.code)?.[1];
  const isKeypad = input.code.startsWith('Numpad') && input.key.length === 1;
  const typed = (isKeypad ? input.code : input.key).toUpperCase();
  return [keyOfSign(typed) ?? typed, place]
    .filter((key) => key !== undefined)
    .map((key) => ({ control, alt, altGraph, shift, meta, key }));
}

export function matchesInput(accelerator: string, input: PressedKey): boolean {
  const wanted = parseAccelerator(accelerator);
  return wanted !== undefined && strokesOf(input).some((stroke) => sameStroke(wanted, stroke));
}
