/**
 * Keeps what was made for the latest thing asked about. A map of all would also keep the others until
 * memory is tidied up thoroughly, which costs more than it saves where thousands are gone through.
 */
export function forLatest<Thing extends object, Made>(
  make: (thing: Thing) => Made,
): (thing: Thing) => Made {
  let latest: { thing: Thing; made: Made } | undefined;
  return (thing) => {
    if (latest?.thing !== thing) latest = { thing, made: make(thing) };
    return latest.made;
  };
}
