import type { AccountMenuEntry } from '../accounts/records';

/** Red, green and blue from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

type Color = string | Rgb | null | undefined;

/** Colours of accounts whose site has none. */
const SITE_PALETTE = [
  '#0ea5e9',
  '#f59e0b',
  '#10b981',
  '#8b5cf6',
  '#ec4899',
  '#ef4444',
  '#14b8a6',
  '#6366f1',
] as const;

const HEX = /^#(?:[0-9a-f]{3}|[0-9a-f]{6})$/i;
const RGB_FUNCTION = /^rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)/i;

/** Reads "#0af", "#00aaff" and "rgb(…)"; null for everything else, names of colours included. */
export function parseColor(text: string): Rgb | null {
  const color = text.trim();
  if (HEX.test(color)) {
    const digits = color.length === 4 ? color.replace(/[^#]/g, '$&$&') : color;
    const channel = (start: number): number => parseInt(digits.slice(start, start + 2), 16);
    return [channel(1), channel(3), channel(5)];
  }
  const [, red, green, blue] = RGB_FUNCTION.exec(color) ?? [];
  return red && green && blue ? [Number(red), Number(green), Number(blue)] : null;
}

function channelsOf(color: Color): Rgb | null {
  return typeof color === 'string' ? parseColor(color) : (color ?? null);
}

/** The account's own colour, else one that its address always gives. */
export function siteRingColor(entry: AccountMenuEntry | null): string {
  if (entry?.color) return entry.color;
  const name = entry?.url || entry?.name || '';
  let hash = 0;
  for (let index = 0; index < name.length; index += 1) {
    hash = (name.charCodeAt(index) + 31 * hash) % 2_147_483_647;
  }
  return SITE_PALETTE[hash % SITE_PALETTE.length] ?? SITE_PALETTE[0];
}

/** How different two colours look, 0 to about 765; 0 when one can't be read. */
export function colorDistance(first: Color, second: Color): number {
  const [a, b] = [channelsOf(first), channelsOf(second)];
  if (!a || !b) return 0;
  const meanRed = (a[0] + b[0]) / 2;
  const [red, green, blue] = [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
  return Math.sqrt(
    (2 + meanRed / 256) * red ** 2 + 4 * green ** 2 + (2 + (255 - meanRed) / 256) * blue ** 2,
  );
}

/** The contrast ratio of WCAG 2, 1 to 21; 1 when a colour can't be read. */
export function colorContrast(first: Color, second: Color): number {
  const [a, b] = [channelsOf(first), channelsOf(second)];
  if (!a || !b) return 1;
  const [dark = 0, light = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (light + 0.05) / (dark + 0.05);
}

function luminance([red, green, blue]: Rgb): number {
  const linear = (channel: number): number => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
}

/** The least distance at which a ring stands out from the strip. */
const CLEAR_DISTANCE = 140;
const SHADES = 20;

/** An account's colour, made darker or else paler until it stands out from the strip's. */
export function ringColorsOnStrip(entry: AccountMenuEntry | null, stripColor: Color): string {
  const base = siteRingColor(entry);
  const ring = parseColor(base);
  const strip = channelsOf(stripColor);
  if (!ring || !strip) return base;
  const shades = [0, 255].flatMap((target) =>
    Array.from({ length: SHADES }, (_, step) => mixTowards(ring, target, (step + 1) / SHADES)),
  );
  const clear = [ring, ...shades].find((shade) => colorDistance(shade, strip) >= CLEAR_DISTANCE);
  return toHex(clear ?? ring);
}

function mixTowards([red, green, blue]: Rgb, target: number, share: number): Rgb {
  const mix = (channel: number): number => Math.round(channel + (target - channel) * share);
  return [mix(red), mix(green), mix(blue)];
}

function toHex(color: Rgb): string {
  return `#${color.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}
