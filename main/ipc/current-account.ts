import { AccountChanges, type AccountChangesContext } from '@main/shell/accounts/account-changes';
import { type AccountDeletionContext, forgetAccount } from '@main/shell/accounts/account-deletion';
import {
  type CurrentAccountContext,
  findCurrentAccount,
  requestAccountSwitch,
} from '@main/shell/accounts/current-account';
import type { SmallWindows } from '@main/shell/windows/small-windows';
import { handle, listen } from '@main/shared/registration';

type Context = AccountChangesContext & AccountDeletionContext & CurrentAccountContext;

export function register(context: Context, windows: SmallWindows): void {
  const followers = ['manageAccounts', 'settings', 'notepad', 'selectTask'] as const;
  const changes = new AccountChanges(context, () =>
    followers.flatMap((name) => windows.windowOf(name) ?? []),
  );
  handle('get-current-account-uuid', () => findCurrentAccount(context, changes.lastAccountUuid));
  listen('request-account-switch', (_event, accountUuid) =>
    requestAccountSwitch(context, accountUuid),
  );
  listen('account-changed', (_event, change) => changes.apply(change));
  listen('all-accounts-deleted', () => changes.clear());
  listen('account-deleted', (_event, deletion) =>
    forgetAccount(context, deletion, () => changes.lastAccountUuid),
  );
}
