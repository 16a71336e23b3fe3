const ACCOUNT_ID = /^[A-Za-z0-9][A-Za-z0-9_-]{0,127}$/;

/** Names that Windows keeps for devices: an account id also names folders. */
const DEVICE_NAME = /^(con|prn|aux|nul|com\d|lpt\d)$/i;

export function isValidAccountId(value: unknown): value is string {
  return typeof value === 'string' && ACCOUNT_ID.test(value) && !DEVICE_NAME.test(value);
}

/** Account ids that were replaced in this run, each with the one that took its place. */
export class ReplacedAccountIds {
  private readonly successors = new Map<string, string>();

  /** The id that an account has now, for one that it may have had before. */
  current(id: string): string {
    const next = this.successors.get(id);
    return next === undefined ? id : this.current(next);
  }

  note(from: string, to: string): void {
    // An account that gets a former id back must not lead to itself.
    this.successors.delete(to);
    if (from !== to) this.successors.set(from, to);
  }
}

/** The ids whose data was carried over. */
const carriedIds = new ReplacedAccountIds();

export function currentAccountId(id: string): string {
  return carriedIds.current(id);
}

export function noteReplacedAccountId(from: string, to: string): void {
  carriedIds.note(from, to);
}
