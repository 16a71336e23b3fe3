import type { CardPlace } from '../../shared/card-layout';

const GAP_PX = 4;

type Box = Pick<CardPlace, 'top' | 'height'>;

export type PlacedCard<Item> = Required<CardPlace> & { item: Item };

/**
 * Places cards in one column of the canvas. Those that overlap, directly or through others, share its
 * width.
 */
export function placeBesideEachOther<Item>(
  items: readonly Item[],
  boxOf: (item: Item) => Box,
): PlacedCard<Item>[] {
  const boxes = items
    .map((item) => {
      const { top, height } = boxOf(item);
      return { item, top, height, bottom: top + height, lane: 0 };
    })
    .sort((one, other) => one.top - other.top || one.bottom - other.bottom);

  const placed: PlacedCard<Item>[] = [];
  let cluster: typeof boxes = [];
  /** The lower end of each lane of the cluster. */
  let laneEnds: number[] = [];

  function endCluster(): void {
    const widthPercent = 100 / laneEnds.length;
    const gapPx = laneEnds.length > 1 ? GAP_PX : 0;
    for (const { item, top, height, lane } of cluster) {
      placed.push({ item, top, height, leftPercent: lane * widthPercent, widthPercent, gapPx });
    }
    [cluster, laneEnds] = [[], []];
  }

  for (const box of boxes) {
    if (laneEnds.every((end) => end <= box.top)) endCluster();
    const free = laneEnds.findIndex((end) => end <= box.top);
    box.lane = free < 0 ? laneEnds.length : free;
    laneEnds[box.lane] = box.bottom;
    cluster.push(box);
  }
  endCluster();
  return placed;
}
