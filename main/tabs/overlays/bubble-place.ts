import type { ContentSize } from '@common/bridge/overlays';
import { DOWNLOADS_OVERLAY } from '@common/tabs/overlay-limits';
import type { Rectangle } from 'electron';
import { placeBubble, toViewSize, type BubbleAnchor, type ContentArea } from './placement';

const { DEFAULT_WIDTH, DEFAULT_HEIGHT, GUTTER, SNAP_DISTANCE } = DOWNLOADS_OVERLAY;
const DEFAULT_SIZE = { width: DEFAULT_WIDTH, height: DEFAULT_HEIGHT };

/** Where the downloads bubble lies: in its corner, or where the user has dragged it. */
export interface BubblePlace {
  /** Null without a window. */
  bounds(): Rectangle | null;
  /** How much of the corner the bubble takes, its free border left out. */
  dockedHeight(): number;
  /** As its page has drawn it. */
  resize(reported: ContentSize): void;
  /** For a page that has drawn nothing yet. */
  resetSize(): void;
  beginDrag(): void;
  /** From where the drag began. */
  dragBy(dx: number, dy: number): void;
  endDrag(): void;
  /** Back to the corner. */
  dock(): void;
}

export function createBubblePlace(contentArea: () => ContentArea | null): BubblePlace {
  let size: ContentSize = DEFAULT_SIZE;
  /** Null while it is docked. */
  let anchor: BubbleAnchor | null = null;
  let origin: Rectangle | null = null;

  function bounds(): Rectangle | null {
    const area = contentArea();
    return area && placeBubble(area, size, anchor);
  }

  return {
    bounds,
    dockedHeight: () => (anchor ? 0 : Math.max((bounds()?.height ?? 0) - GUTTER, 0)),
    resize: (reported) => (size = toViewSize(reported) ?? size),
    resetSize: () => (size = DEFAULT_SIZE),
    beginDrag: () => (origin = bounds()),
    dragBy(dx, dy) {
      const area = contentArea();
      if (!origin || !area || !Number.isFinite(dx) || !Number.isFinite(dy)) return;
      const anchorAt = (x: number, y: number, { width, height }: ContentSize): BubbleAnchor => ({
        right: area.width - x - width,
        bottom: area.height - y - height,
      });
      const wished = placeBubble(area, size, anchorAt(origin.x + dx, origin.y + dy, origin));
      const docked = placeBubble(area, size, null);
      const distance = Math.max(Math.abs(wished.x - docked.x), Math.abs(wished.y - docked.y));
      anchor = distance <= SNAP_DISTANCE ? null : anchorAt(wished.x, wished.y, wished);
    },
    endDrag: () => (origin = null),
    dock() {
      anchor = null;
      origin = null;
    },
  };
}
