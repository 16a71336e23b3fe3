/** What the account store asks of the timers in its page. */
interface AccountTimers {
  /** Every account's without an id. */
  loadTimers(accountUuid?: string): Promise<unknown>;
  /** Removes them from this computer; nothing is deleted from the service. */
  deleteTimersForAccount(accountUuid: string): Promise<unknown>;
}

/** A page without a timer store has none to load; what is stored still goes with its account. */
const storedTimers: AccountTimers = {
  async loadTimers() {},
  async deleteTimersForAccount(accountUuid) {
    const timers = await window.desktop.dbLoadTimers({ uuid: accountUuid });
    for (const { _id } of timers) await window.desktop.dbDeleteById(_id);
  },
};

let timersOfPage = storedTimers;

/** The timer store registers itself here when a page creates it. */
export function registerAccountTimers(timers: AccountTimers): void {
  timersOfPage = timers;
}

export function accountTimers(): AccountTimers {
  return timersOfPage;
}
