import type { Size } from 'electron';

export const DEFAULT_POPUP_SIZE: Size = { width: 520, height: 640 };
const LEAST = 320;
const MOST = 1600;

/** The size that a page's `window.open` asks for, as far as it is reasonable and fits the display. */
export function popupSizeFromFeatures(features: string, workArea: Size): Size {
  const asked = new Map(
    features.split(',').map((feature): [string, number] => {
      const [name = '', value = ''] = feature.split('=');
      return [name.trim().toLowerCase(), Math.round(Number.parseFloat(value))];
    }),
  );
  const side = (name: keyof Size): number => {
    const value = asked.get(name) ?? Number.NaN;
    const wanted = Number.isFinite(value)
      ? Math.min(Math.max(value, LEAST), MOST)
      : DEFAULT_POPUP_SIZE[name];
    return Math.min(wanted, workArea[name]);
  };
  return { width: side('width'), height: side('height') };
}
