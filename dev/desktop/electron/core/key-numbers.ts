/** The old numbers of keys, by which the browser tells what a key does. */
const byKey: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Shift: 16,
  Control: 17,
  Alt: 18,
  Escape: 27,
  ' ': 32,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Insert: 45,
  Delete: 46,
  Meta: 91,
};

/** A sign is numbered by its place: its character's own number may be that of an arrow key. */
const byPlace: Record<string, number> = {
  Semicolon: 186,
  Equal: 187,
  Comma: 188,
  Minus: 189,
  Period: 190,
  Slash: 191,
  Backquote: 192,
  BracketLeft: 219,
  Backslash: 220,
  BracketRight: 221,
  Quote: 222,
};

export function keyNumber(key: string, code: string): number {
  const known = byKey[key] ?? byPlace[code];
  if (known !== undefined) return known;
  if (/^F\d+$/.test(key)) return 111 + Number(key.slice(1));
  const place = /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key.toUpperCase();
  return /^[A-Z0-9]$/.test(place) ? place.charCodeAt(0) : 0;
}

const signPlaces: Record<string, string> = {
  ' ': 'Space',
  ',': 'Comma',
  '.': 'Period',
  '-': 'Minus',
  '=': 'Equal',
  '+': 'Equal',
  '/': 'Slash',
};

/** Where a key lies on the usual keyboard. */
export function codeOf(key: string): string {
  if (/^[a-z]$/i.test(key)) return `Key${key.toUpperCase()}`;
  if (/^\d$/.test(key)) return `Digit${key}`;
  return signPlaces[key] ?? key;
}
