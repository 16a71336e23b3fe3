/** Of a strip whose account has no colour. */
export const DEFAULT_STRIP_COLOR = '#0C0F1F';

const WHITE = 255;

/** Mixes a colour towards white. Only one of six hexadecimal digits can be mixed; others stay. */
export function tintStripColor(color: string | null, share: number): string {
  const base = color ?? DEFAULT_STRIP_COLOR;
  if (!/^#?[0-9a-f]{6}$/i.test(base)) return base;
  const channels = (base.match(/[0-9a-f]{2}/gi) ?? []).map((digits) => {
    const channel = parseInt(digits, 16);
    return Math.round(channel + (WHITE - channel) * share);
  });
  return `rgb(${channels.join(', ')})`;
}
