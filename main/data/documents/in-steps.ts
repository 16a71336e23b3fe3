import { setImmediate as otherWork } from 'node:timers/promises';

/** Documents looked at between two turns of the event loop: a few milliseconds of work. */
const AT_ONCE = 2000;

/** Does something with each of many items, and lets other work run in between. */
export async function inSteps<Item>(
  items: Iterable<Item>,
  task: (item: Item) => void,
): Promise<void> {
  let count = 0;
  for (const item of items) {
    task(item);
    count += 1;
    if (count % AT_ONCE === 0) await otherWork();
  }
}
