import { isIdSet, type ServiceId } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { wasBillable } from '@shared/log-form/remembered-choices';

/** What a new log starts from. Storage that can't be read or written is as good as empty. */

const PROJECT_KEY = 'timeAssistant.lastProjectId.';

const currentAccountUuid = (): string | null => useAccountStore().currentAccount?.uuid ?? null;

function orElse<Value>(fallback: Value, useStorage: () => Value): Value {
  try {
    return useStorage();
  } catch {
    return fallback;
  }
}

/** The project that was last chosen for an account, the current one when nobody says which; empty for none. */
export function readLastProjectId(accountUuid = currentAccountUuid()): string {
  if (!accountUuid) return '';
  return orElse('', () => localStorage.getItem(PROJECT_KEY + accountUuid) ?? '');
}

export function rememberLastProjectId(
  projectId: ServiceId | null | undefined,
  accountUuid = currentAccountUuid(),
): void {
  if (!accountUuid || !isIdSet(projectId)) return;
  orElse(undefined, () => localStorage.setItem(PROJECT_KEY + accountUuid, String(projectId)));
}

/** Whether the last log was billable. The account's tab remembers it, apart from the windows. */
export const readBillableDefault = (): boolean => orElse(false, wasBillable);
