import type { ArgsOf } from '@common/bridge/by-channel';
import type { WireEvents } from '@common/bridge/wire';
import type { TabWindowParts } from '../parts';
import { CHANGE_LIMIT_MS } from './first-tab';

export type ChosenAccount = ArgsOf<WireEvents, 'switch-account'>[0];

/** A change of account is made by the strip's page, which hears of none while it loads. */
export interface AccountChoice {
  /** What the user chose last, also before the window has gone over to it. */
  chosenAccount(): string | null;
  /** At once, or as soon as the strip's page is ready. */
  switchAccount(account: ChosenAccount): void;
  stripLoads(): void;
  stripIsReady(): void;
  isStripReady(): boolean;
}

export function createAccountChoice(parts: TabWindowParts): AccountChoice {
  let isReady = false;
  let held: ChosenAccount | null = null;
  let change: { from: string | null; to: string; since: number } | null = null;

  function chosenAccount(): string | null {
    const { accountUuid } = parts.state;
    if (change?.from !== accountUuid) return accountUuid;
    return Date.now() - change.since < CHANGE_LIMIT_MS ? change.to : accountUuid;
  }

  return {
    chosenAccount,
    switchAccount(account) {
      // The tabs of the one that is there already stay, and commands needn't wait for others.
      if (account.accountUuid !== chosenAccount()) parts.firstTab.accountIsChosen();
      change = { from: parts.state.accountUuid, to: account.accountUuid, since: Date.now() };
      if (isReady) parts.sendToRenderer('switch-account', account);
      else held = account;
    },
    isStripReady: () => isReady,
    stripLoads: () => (isReady = false),
    stripIsReady() {
      isReady = true;
      if (held) parts.sendToRenderer('switch-account', held);
      held = null;
    },
  };
}
