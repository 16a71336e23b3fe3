const HEX_COLOUR = /^#[0-9a-f]{3,8}$/i;

/** A colour that the service gave as "#" and hexadecimal digits; anything else is none. */
export function hexColour(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : '';
  return HEX_COLOUR.test(text) ? text : null;
}
