/** The hash and this order are fixed: a person has the same colour in every window, always. */
const PALETTE = [
  '#dc2626',
  '#b45309',
  '#047857',
  '#2563eb',
  '#7c3aed',
  '#db2777',
  '#0e7490',
  '#4d7c0f',
];
const NAMELESS = '#64748b';

/** `single` is for discs with room for one letter. */
export function initialsOf(name: string, single = false): string {
  if (!name) return '?';
  const words = name.trim().split(/\s+/);
  const [first = '', last = ''] = [words[0], words.at(-1)];
  let initials = first.charAt(0);
  if (!single) initials = words.length === 1 ? first.slice(0, 2) : initials + last.charAt(0);
  return initials.toUpperCase();
}

/** The shift works on 32 bits, the sum on all: cutting it too would give people other colours. */
export function colourOf(name: string): string {
  if (!name) return NAMELESS;
  let hash = 0;
  for (let index = 0; index < name.length; index++) {
    hash = name.charCodeAt(index) + ((hash << 5) - hash);
  }
  return PALETTE[Math.abs(hash) % PALETTE.length] ?? NAMELESS;
}
