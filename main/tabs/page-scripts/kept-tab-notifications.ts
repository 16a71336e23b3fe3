import { toAccountMenuEntry } from '@common/tabs/account-menu-entry';
import type { AccountRecord } from '@common/accounts/records';
import { showNotification } from '@main/shared/notifications';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import type { RelayedNotification } from './gate-reports';
import { CLAIM_MS } from './notification-gate';
import { fetchAvatarImage } from './notification-icons';

/** Nobody reads more than that within the seconds of a claim. */
const MOST_AT_ONCE = 20;

/** Shows what a kept tab's page has to say, under the name of its account. */
export async function showPinNotification(
  parts: TabWindowParts,
  tab: TabView,
  { relay, onClick }: { relay: RelayedNotification; onClick: () => void },
): Promise<void> {
  const { accountUuid, page } = tab;
  const { title, body, silent, avatar } = relay;
  if (!isNews(parts.state.pinNotificationsSeen, [accountUuid, title, body].join('\0'))) return;
  const icon = avatar ? await fetchAvatarImage(page.session, avatar) : null;
  if (page.isDestroyed()) return;
  const accounts = await parts.context.dataManager.getAccounts();
  const account = accounts.find(({ uuid }) => uuid === accountUuid);
  if (!account) return;
  const options = {
    title: headingOf(account, accounts),
    body: body ? `${title}\n${body}` : title,
    silent,
    ...(icon && { icon }),
  };
  showNotification(options, onClick);
}

/** Several tabs of an account may hand over the same notification. */
function isNews(seen: Map<string, number>, key: string): boolean {
  const now = Date.now();
  for (const [shown, at] of seen) if (Math.abs(now - at) >= CLAIM_MS) seen.delete(shown);
  if (seen.has(key) || seen.size >= MOST_AT_ONCE) return false;
  seen.set(key, now);
  return true;
}

function headingOf(account: AccountRecord, accounts: readonly AccountRecord[]): string {
  const { name, email } = toAccountMenuEntry(account);
  const isAmbiguous = accounts.some(
    (other) => other !== account && toAccountMenuEntry(other).name === name,
  );
  return isAmbiguous && email ? `${name} (${email})` : name;
}
