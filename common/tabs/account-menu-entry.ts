import { siteNameOf, userNameOf } from '../accounts/names';
import type { AccountMenuEntry, AccountRecord } from '../accounts/records';

/** An account as menus and avatars show it. */
export function toAccountMenuEntry(record: AccountRecord): AccountMenuEntry {
  const { installation, user } = record.account ?? {};
  return {
    uuid: record.uuid,
    name: siteNameOf(record) || 'Unknown account',
    url: installation?.url || '',
    userName: userNameOf(record),
    email: user?.email || '',
    avatar: user?.avatar || null,
    color: record.branding?.theme?.color || record.preferences?.brandingColor || null,
  };
}
