import { messageOf } from '@common/errors/message-of';
import type { AccountPreferences } from '@common/accounts/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useLogger } from '@shared/page/useLogger';

/** Where the current account's last tasks went, as ids in text; empty for nowhere yet. */
export const lastProject = (): string =>
  `${useAccountStore().getAccountPreference('quickAddLastProjectId') ?? ''}`;

export const tasklistOf = (projectId: string): string =>
  `${useAccountStore().getAccountPreference('quickAddTasklistByProject')?.[projectId] ?? ''}`;

export const rememberProject = (projectId: string): void =>
  keep('quickAddLastProjectId', projectId);

export function rememberTasklist(projectId: string, tasklistId: string): void {
  if (tasklistOf(projectId) === tasklistId) return;
  const known = useAccountStore().getAccountPreference('quickAddTasklistByProject');
  keep('quickAddTasklistByProject', { ...known, [projectId]: tasklistId });
}

function keep<Key extends keyof AccountPreferences>(key: Key, value: AccountPreferences[Key]) {
  useAccountStore()
    .saveAccountPreference(key, value)
    .catch((error: unknown) => {
      const data = { key, error: messageOf(error) };
      void useLogger().warn('QuickAddTask', 'Could not remember the choice', data);
    });
}
