import { dateTextOf } from '@common/ai/errors';
import type { AIAccountState, AIOutcome } from '@common/ai/records';
import type { SiteAIVerdict } from '@common/ai/site-decision';
import { isDeepStrictEqual } from 'node:util';

type AIEvent =
  | AIOutcome
  | { type: 'site-checking' }
  | { type: 'site-cancelled' }
  | ({ type: 'site' } & SiteAIVerdict);

interface Entry {
  state: AIAccountState;
  /** A site check has finished at least once. */
  siteChecked: boolean;
  limitCheckClaimed: boolean;
  siteCheckClaimed: boolean;
}

const newState = (): AIAccountState => ({
  forbidden: false,
  creditsExhausted: false,
  resetAt: null,
  siteOff: false,
  siteOffReason: null,
  siteChecking: false,
});

/** What the app learned of each account's AI since it started. */
export function createAISession() {
  const entries = new Map<string, Entry>();

  function entryOf(id: string): Entry {
    const known = entries.get(id);
    if (known) return known;
    const entry: Entry = {
      state: newState(),
      siteChecked: false,
      limitCheckClaimed: false,
      siteCheckClaimed: false,
    };
    entries.set(id, entry);
    return entry;
  }

  return {
    /** True for the first request of an account. */
    claimLimitCheck(id: string): boolean {
      const entry = entryOf(id);
      const isFirst = !entry.limitCheckClaimed;
      entry.limitCheckClaimed = true;
      return isFirst;
    },

    claimSiteCheck(id: string, { force = false } = {}): boolean {
      const entry = entryOf(id);
      if (entry.siteCheckClaimed && !force) return false;
      entry.siteCheckClaimed = true;
      return true;
    },

    releaseSiteCheck(id: string): void {
      const entry = entries.get(id);
      if (entry) entry.siteCheckClaimed = false;
    },

    /** Answers whether pages can see a difference. */
    record(id: string, event: AIEvent): boolean {
      const entry = entryOf(id);
      const next = { ...entry.state, ...changeOf(event, entry) };
      if (event.type === 'site') entry.siteChecked = true;
      const changed = !isDeepStrictEqual(next, entry.state);
      entry.state = next;
      return changed;
    },

    account: (id: string): AIAccountState => ({ ...(entries.get(id)?.state ?? newState()) }),
    has: (id: string): boolean => entries.has(id),
    forget: (id: string): boolean => entries.delete(id),
    snapshot: (): Record<string, AIAccountState> =>
      Object.fromEntries([...entries].map(([id, { state }]) => [id, { ...state }])),
  };
}

function changeOf(event: AIEvent, { siteChecked }: Entry): Partial<AIAccountState> {
  switch (event.type) {
    case 'forbidden':
      return { forbidden: true };
    case 'credits-exhausted':
      return { creditsExhausted: true, resetAt: dateTextOf(event.resetAt) };
    case 'succeeded':
      return { creditsExhausted: false, resetAt: null };
    case 'site-checking':
      return siteChecked ? {} : { siteChecking: true };
    case 'site-cancelled':
      return { siteChecking: false };
    case 'site':
      // What could not be learned leaves the last verdict standing.
      if (event.allowed === null) return { siteChecking: false };
      return {
        siteChecking: false,
        siteOff: !event.allowed,
        siteOffReason: event.allowed ? null : event.reason,
      };
  }
}
