const ACCOUNT_ID = /^[A-Za-z0-9][A-Za-z0-9_-]{0,127}$/;

/** Names that Windows keeps for devices: an account id also names folders. */
const DEVICE_NAME = /^(con|prn|aux|nul|com\d|lpt\d)$/i;

export function isValidAccountId(value: unknown): value is string {
  return typeof value === 'string' && ACCOUNT_ID.test(value) && !DEVICE_NAME.test(value);
}

/** Ids that were replaced in this run, each with the id that took its place. */
const successors = new Map<string, string>();

/** The id that an account has now, for one that it may have had before. */
export function currentAccountId(id: string): string {
  let current = id;
  for (let next = successors.get(current); next !== undefined; next = successors.get(current)) {
    current = next;
  }
  return current;
}

export function noteReplacedAccountId(from: string, to: string): void {
  // An account that gets a former id back must not lead to itself.
  successors.delete(to);
  if (from !== to) successors.set(from, to);
}
