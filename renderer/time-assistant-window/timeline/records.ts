/** What is said of a session that somebody points at. */
export interface SegmentTooltip {
  title: string;
  /** "09:05 – 09:20". */
  timeLabel: string;
  /** "15m"; empty for no duration. */
  duration: string;
  durationMs: number;
}

/** A session as the activity strip draws it. Places and heights in pixels of the canvas. */
export interface ActivitySegment {
  id: string;
  y: number;
  height: number;
  appId: string;
  appName: string;
  isMicro: boolean;
  isTentative: boolean;
  durationMs: number;
  /** Written only when it is read: for all of a busy day that takes more than a second. */
  readonly tooltip: SegmentTooltip;
}
