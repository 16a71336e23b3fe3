import type { Rectangle } from 'electron';

export interface PanelBounds {
  before: Rectangle;
  /** What the window got when its panel opened. */
  opened: Rectangle;
}

/** The window as it was before its panel opened, with all that a hand did to it since. */
export function boundsWithoutPanel({ before, opened }: PanelBounds, now: Rectangle): Rectangle {
  return {
    x: before.x + now.x - opened.x,
    y: before.y + now.y - opened.y,
    width: before.width + now.width - opened.width,
    height: before.height + now.height - opened.height,
  };
}
