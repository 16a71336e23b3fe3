import type { ArgsOf } from '@common/bridge/by-channel';
import type { WireEvents } from '@common/bridge/wire';
import type { TabWindowParts } from '../parts';

export type ChosenAccount = ArgsOf<WireEvents, 'switch-account'>[0];

/** A change of account is made by the strip's page, which hears of none while it loads. */
export interface AccountChoice {
  /** At once, or as soon as the strip's page is ready. */
  switchAccount(account: ChosenAccount): void;
  stripLoads(): void;
  stripIsReady(): void;
  isStripReady(): boolean;
}

export function createAccountChoice(parts: TabWindowParts): AccountChoice {
  let isReady = false;
  let held: ChosenAccount | null = null;

  return {
    switchAccount(account) {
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
