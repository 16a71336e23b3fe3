import { colorContrast, parseColor } from '@common/tabs/site-colors';

/** Of a strip whose account has no colour. */
export const DEFAULT_STRIP_COLOR = '#0C0F1F';

const WHITE = 255;
/** With less contrast, nobody reads the paler names of the tabs that aren't shown. */
const LEAST_CONTRAST = 2.2;

/** Channels of the colour in which names and buttons stand on the strip: white where it can be seen. */
export function inkOn(stripColor: string): string {
  const isLight = parseColor(stripColor) && colorContrast('#ffffff', stripColor) < LEAST_CONTRAST;
  return isLight ? '17 24 39' : '255 255 255';
}

/** How much of the ink the names of the other tabs can get; they stand back behind the shown one's. */
const QUIET_SHARES = [0.5, 0.6, 0.7, 0.8] as const;
const READABLE_CONTRAST = 4.5;

/** As little of the ink as lets a name be read on a tab of that colour. */
export function quietInkShare(tabColor: string, ink: string): number {
  const [tab, full] = [parseColor(tabColor), parseColor(`rgb(${ink})`)];
  if (!tab || !full) return QUIET_SHARES[0];
  const isReadable = (share: number): boolean => {
    const mix = (from: number, to: number): number => from + (to - from) * share;
    const name = [mix(tab[0], full[0]), mix(tab[1], full[1]), mix(tab[2], full[2])] as const;
    return colorContrast(name, tab) >= READABLE_CONTRAST;
  };
  return QUIET_SHARES.find(isReadable) ?? 0.8;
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
