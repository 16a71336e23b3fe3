const PALETTE = [
  '#4461D7',
  '#0ea5e9',
  '#10b981',
  '#f59e0b',
  '#ec4899',
  '#8b5cf6',
  '#ef4444',
  '#14b8a6',
] as const;

/** Of an app without a coloured icon: always the same for the same name. */
export function appNameColour(appName: string): string {
  let hash = 0;
  for (let at = 0; at < appName.length; at += 1) {
    hash = (Math.imul(hash, 31) + appName.charCodeAt(at)) >>> 0;
  }
  return PALETTE[hash % PALETTE.length] ?? PALETTE[0];
}

const inHueOf = (colour: string, light: number, dark: number): string =>
  `light-dark(${[light, dark].map((lightness) => `hsl(from ${colour} h max(s, 50) ${lightness})`).join(', ')})`;

/** An app's colour as its cards wear it. It follows the theme by itself. */
export const cardAccent = (colour: string): string => inHueOf(colour, 52, 50);

/** The same for a letter on a tint of the accent. */
export const letterColour = (colour: string): string => inHueOf(colour, 36, 68);

/**
 * The same for the bars of the activity strip. They are half transparent, so a dark page would swallow
 * dark ones, and stand on a canvas, which knows no `light-dark()`.
 */
export const barColour = (colour: string, isDark: boolean): string =>
  isDark ? `oklch(from ${colour} max(l, 0.6) c h)` : colour;
