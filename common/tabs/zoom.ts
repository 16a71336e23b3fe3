/** The steps of the zoom commands, in percent. */
export const ZOOM_PRESETS: readonly number[] = [
  25, 33, 50, 67, 75, 80, 90, 100, 110, 125, 150, 175, 200, 250, 300,
];

/** Chromium counts zoom in levels: each makes the page this much larger. */
const LEVEL_FACTOR = 1.2;

/** A zoom that shows as a preset, though it is a little off it, counts as that preset. */
const SLACK = 0.5;

const exactPercent = (level: number): number =>
  LEVEL_FACTOR ** (Number.isFinite(level) ? level : 0) * 100;

export function zoomLevelToPercent(level: number): number {
  return Math.round(exactPercent(level));
}

/** 0, which is 100 %, for anything that is no size. */
export function zoomPercentToLevel(percent: number): number {
  const isSize = Number.isFinite(percent) && percent > 0;
  return isSize ? Math.log(percent / 100) / Math.log(LEVEL_FACTOR) : 0;
}

/** The level of the next preset; the same level at the last one. */
export function nextZoomLevel(level: number, direction: number): number {
  const percent = exactPercent(level);
  const preset =
    direction > 0
      ? ZOOM_PRESETS.find((step) => step > percent + SLACK)
      : ZOOM_PRESETS.findLast((step) => step < percent - SLACK);
  return preset === undefined ? level : zoomPercentToLevel(preset);
}
