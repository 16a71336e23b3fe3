import type { ActivitySession } from '@common/time-assistant/records/activity';

/**
 * A reload brings every record anew, though most say what they said before. Where the old ones stay,
 * nothing that shows them is drawn again.
 */

/** The events behind a record say nothing that its own times don't, and they are thousands. */
const NOT_SHOWN = 'rawEventIds';

/** Compares what the page bridge brings: plain values, lists and objects. */
export function isEqual(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  if (Array.isArray(one) || Array.isArray(other)) {
    return Array.isArray(one) && Array.isArray(other) && areListsEqual(one, other);
  }
  return areFieldsEqual(one as Fields, other as Fields);
}

type Fields = Record<string, unknown>;

function areListsEqual(one: unknown[], other: unknown[]): boolean {
  if (one.length !== other.length) return false;
  for (let place = 0; place < one.length; place += 1) {
    if (!isEqual(one[place], other[place])) return false;
  }
  return true;
}

function areFieldsEqual(one: Fields, other: Fields): boolean {
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => name === NOT_SHOWN || (name in other && isEqual(one[name], other[name])))
  );
}

/** A stretch of one window only ever changes its times, and there are ten thousand. */
export const isSameSession = (one: ActivitySession, other: ActivitySession): boolean =>
  one.startTime === other.startTime &&
  one.endTime === other.endTime &&
  one.duration === other.duration &&
  one.isTentative === other.isTentative &&
  one.windowTitle === other.windowTitle &&
  one.appName === other.appName;

export function keepEqual<Value>(before: Value, after: Value): Value {
  return isEqual(before, after) ? before : after;
}

/** The new list with the old record wherever it is equal; the old list when nothing changed. */
export function keepEqualRecords<Item extends { id: unknown }>(
  before: Item[],
  after: Item[],
  isSame: (one: Item, other: Item) => boolean = isEqual,
): Item[] {
  let byId: Map<unknown, Item> | undefined;
  // Most stand where they stood before.
  const earlier = (id: unknown, place: number): Item | undefined => {
    if (before[place]?.id === id) return before[place];
    byId ??= new Map(before.map((record) => [record.id, record]));
    return byId.get(id);
  };
  const kept = after.map((record, place) => {
    const old = earlier(record.id, place);
    return old && isSame(old, record) ? old : record;
  });
  const isUnchanged = kept.length === before.length && kept.every((item, i) => item === before[i]);
  return isUnchanged ? before : kept;
}
