import { colorContrast, parseColor } from '@common/tabs/site-colors';

/** Of a strip whose account has no colour. */
export const DEFAULT_STRIP_COLOR = '#0C0F1F';

const WHITE = 255;
/** With less contrast, nobody reads the half-white names of the tabs that aren't shown. */
const LEAST_CONTRAST = 2.2;

/** Channels of the colour in which names and buttons stand on the strip: white where it can be seen. */
export function inkOn(stripColor: string): string {
  const isLight = parseColor(stripColor) && colorContrast('#ffffff', stripColor) < LEAST_CONTRAST;
  return isLight ? '17 24 39' : '255 255 255';
}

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
