import type { AccountRecord } from '@common/accounts/records';
import type { LogLevel } from '@common/logging/records';
import type { TabWindowCore } from './core';

/** The stored accounts. Who can't read them notes that in these words, and goes on without any. */
export async function readAccounts(
  { context, log }: TabWindowCore,
  failure: string,
  level: LogLevel = 'WARN',
): Promise<AccountRecord[]> {
  try {
    return await context.dataManager.getAccounts();
  } catch (error) {
    log(level, failure, { error: String(error) });
    return [];
  }
}
