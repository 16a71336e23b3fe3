import { siteNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';

/** What tells whose a saved tab is. */
export interface StoredAccount {
  uuid: string;
  /** Of its site. */
  name: string;
  url: string;
  host: string | null;
}

/** None as long as one of them has no id: its tabs would go to the others. */
export function storedAccounts(records: readonly AccountRecord[]): StoredAccount[] {
  if (records.some(({ uuid }) => !uuid)) return [];
  return records.map((record) => {
    const url = record.account?.installation?.url ?? '';
    return { uuid: record.uuid, name: siteNameOf(record), url, host: hostOf(url) };
  });
}

export function hostOf(address: string): string | null {
  return (URL.canParse(address) && new URL(address).host) || null;
}
