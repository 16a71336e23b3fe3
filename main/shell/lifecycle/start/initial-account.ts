import { accountChangeOf } from '@common/accounts/account-change';
import type { AccountRecord } from '@common/accounts/records';
import type { SettingsRecord } from '@common/settings/records';
import type { Logger } from '@main/shared/logger';
import type { InitialAccount } from '@main/tabs/records';

/** The account that the tabbed window opens on: the last one used, else the first. */
export function initialAccountFor(
  accounts: readonly AccountRecord[],
  settings: Pick<SettingsRecord, 'lastSelectedAccountUuid'> | null,
  { log }: Pick<Logger, 'log'>,
  environment: NodeJS.ProcessEnv = process.env,
): InitialAccount {
  // One without an id has no session; signing in gives it one.
  const usable = accounts.filter(({ uuid }) => uuid);
  const [first] = usable;
  if (!first || environment.LV_SIMULATE_FIRST_RUN === '1') return {};

  const lastSelectedAccountUuid = settings?.lastSelectedAccountUuid;
  const last = usable.find(({ uuid }) => uuid === lastSelectedAccountUuid);
  if (lastSelectedAccountUuid) {
    const message = last
      ? 'Found last selected account'
      : 'Last selected account not found, using first account';
    log(last ? 'INFO' : 'WARN', 'AccountPersistence', message, { lastSelectedAccountUuid });
  }

  const account = accountChangeOf(last ?? first);
  const { accountName, accountUuid, brandingColor } = account;
  log('INFO', 'TabWindow', 'Creating TabWindow with account', {
    accountName,
    accountUuid,
    brandingColor,
  });
  return account;
}
