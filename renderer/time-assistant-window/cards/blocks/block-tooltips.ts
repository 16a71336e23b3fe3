/** What a block's tooltip lists: all of its apps under a heading, those without a row, or one of them. */
export type BlockTooltipKind = 'block' | 'hidden' | `app-${number}`;

/** Somebody points at a part of the card that explains itself, or no longer does. */
export interface BlockTooltipEvents {
  point: [kind: BlockTooltipKind, event: MouseEvent, delay?: number];
  leave: [];
}

/** Long enough to pass over an icon. */
export const ICON_DELAY_MS = 500;
