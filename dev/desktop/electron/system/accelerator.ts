/** A key press as the text of an accelerator names it, and as a page's input event reports it. */
export interface KeyStroke {
  control: boolean;
  alt: boolean;
  shift: boolean;
  meta: boolean;
  /** Upper-case name: "A", "F5", "PLUS", "ARROWUP". */
  key: string;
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
  NUMADD: '+',
  NUMSUB: '-',
  NUMMULT: '*',
  NUMDIV: '/',
  NUMDEC: '.',
};

type Modifier = 'control' | 'alt' | 'shift' | 'meta';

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
    case 'ALTGR':
      return 'alt';
    case 'SHIFT':
      return 'shift';
    default:
      return undefined;
  }
}

function keyNamed(name: string): string | undefined {
  if (/^F([1-9]|1\d|2[0-4])$/.test(name)) return name;
  const numpad = /^NUM(\d)$/.exec(name);
  if (numpad) return numpad[1];
  // Accelerators are plain ASCII: one letter, digit or sign.
  if (/^[\x21-\x7e]$/.test(name)) return name;
  return namedKeys[name];
}

/** Undefined for text that is no accelerator. */
export function parseAccelerator(
  text: string,
  platform: string = process.platform,
): KeyStroke | undefined {
  const stroke: KeyStroke = { control: false, alt: false, shift: false, meta: false, key: '' };
  // "Ctrl++" names the plus key itself.
  const parts = text.replace(/\+\+$/, '+Plus').split('+');
  for (const part of parts) {
    const name = part.trim().toUpperCase();
    const modifier = modifierNamed(name, platform);
    if (modifier) {
      stroke[modifier] = true;
      continue;
    }
    const key = keyNamed(name);
    if (!key || stroke.key) return undefined;
    stroke.key = key;
  }
  return stroke.key ? stroke : undefined;
}

export function sameStroke(one: KeyStroke, other: KeyStroke): boolean {
  return (
    one.key === other.key &&
    one.control === other.control &&
    one.alt === other.alt &&
    one.shift === other.shift &&
    one.meta === other.meta
  );
}

export type PressedKey = Pick<
  Electron.Input,
  'key' | 'code' | 'control' | 'alt' | 'shift' | 'meta'
>;

/**
 * The accelerators that one key press can mean. Shift and Alt change the character that a key
 * types ("+" lies on Shift and "=" on many keyboards), so the key's own place counts as well.
 */
export function strokesOf(input: PressedKey): KeyStroke[] {
  const { control, alt, shift, meta } = input;
  const place = /^(?:Key|Digit|Numpad)([A-Z0-9])$/.exec(input.code)?.[1];
  const typed = input.key.toUpperCase();
  const strokes: KeyStroke[] = [{ control, alt, shift, meta, key: typed }];
  if (place && place !== typed) strokes.push({ control, alt, shift, meta, key: place });
  // A sign that needs Shift to be typed is named without it: "CommandOrControl+Plus".
  if (shift && /^[^A-Z0-9]$/.test(typed))
    strokes.push({ control, alt, shift: false, meta, key: typed });
  // Zooming in works without Shift too.
  if (typed === '=') strokes.push({ control, alt, shift, meta, key: '+' });
  return strokes;
}

export function matchesInput(accelerator: string, input: PressedKey): boolean {
  const wanted = parseAccelerator(accelerator);
  return wanted !== undefined && strokesOf(input).some((stroke) => sameStroke(wanted, stroke));
}
