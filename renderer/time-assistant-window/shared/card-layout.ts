import type { CSSProperties } from 'vue';

/** How much a card on the canvas has room for. */
export type CardSize = 'tiny' | 'small' | 'medium' | 'large';

/** Where a card stands on the canvas. Heights in pixels. */
export interface CardPlace {
  top: number;
  height: number;
  /** Of the column, for entries that overlap others. */
  leftPercent?: number;
  widthPercent?: number;
  /** Between cards beside each other. */
  gapPx?: number;
}

/** `isNarrow`: a card that shares its row and needs a second line earlier. */
export function cardSize(height: number, isNarrow = false): CardSize {
  if (height < 32) return 'tiny';
  if (height < (isNarrow ? 80 : 64)) return 'small';
  return height < 120 ? 'medium' : 'large';
}

export function cardPlaceStyle(place: CardPlace): CSSProperties {
  const { top, height, leftPercent = 0, widthPercent = 100, gapPx = 0 } = place;
  const shift = leftPercent > 0 ? gapPx / 2 : 0;
  return {
    position: 'absolute',
    top: `${top}px`,
    height: `${height}px`,
    left: `calc(${leftPercent}% + ${shift}px)`,
    width: `calc(${widthPercent}% - ${gapPx}px)`,
  };
}
