import type { AccountRecord, AccountSite } from '@common/accounts/records';
import { parseAddress } from '@common/sign-in/address';
import type { AppPromptOptions } from '@common/prompt/records';
import { formerHostOf } from './stored-account';

interface MoveQuestion {
  getAccounts(): Promise<readonly AccountRecord[]>;
  prompt(options: AppPromptOptions): Promise<number>;
}

const MOVE = 1;

/**
 * A page that somebody signs in to can say that it is any site, and would get what the app keeps for
 * that one. Answers whether the record may be stored; nobody is asked when it names no new place.
 */
export async function mayStoreAccount(
  account: AccountSite,
  { getAccounts, prompt }: MoveQuestion,
): Promise<boolean> {
  const former = formerHostOf(await getAccounts().catch(() => []), account);
  if (!former) return true;
  const host = parseAddress(account.installation.url)?.hostname ?? account.installation.url;
  const answer = await prompt({
    icon: 'warning',
    title: `Move your account to ${host}?`,
    body: `You have this account on ${former}. The page you signed in to says that it now lies on ${host}. If you move it, its timers, tabs and home page in this app go there.`,
    detail: 'Move it only if you know that the address of your site has changed.',
    buttons: [
      { label: 'Leave it as it is', kind: 'primary' },
      { label: 'Move account', kind: 'danger' },
    ],
    defaultId: 0,
    cancelId: 0,
  });
  return answer === MOVE;
}
