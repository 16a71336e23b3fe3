/**
 * Ids of new tabs: the time, as saved tabs of every version have it, and never the same one twice,
 * also when two tabs are added in one millisecond or the clock goes back.
 */
export function createTabIds(isTaken: (id: string) => boolean): () => string {
  let last = 0;
  return () => {
    last = Math.max(Date.now(), last + 1);
    while (isTaken(String(last))) last += 1;
    return String(last);
  };
}
