import type { AccountRecord } from '@common/accounts/records';
import type { AppMode } from '@common/shell/records';
import { pageBridge } from '../page/page-bridge';
import { hasAgent, loadAgent } from './agent';
import { logAnalytics } from './log';
import { isTrackingAllowed } from './tracking-allowed';

export interface VisitorFacts {
  account: AccountRecord | null;
  appMode?: AppMode;
  appVersion?: string;
  accountsCount?: number;
}

let visitorId: string | null = null;
let isInitialized = false;
let latest = 0;

/** Null while nobody may be counted. */
export const currentVisitor = (): string | null => (isInitialized ? visitorId : null);

function decline(reason: string, data?: object): null {
  logAnalytics(`Not tracking: ${reason}`, data);
  return null;
}

/** Tells the agent who works here. False, and nobody, unless the build and the site allow it. */
export async function identifyVisitor(facts: VisitorFacts): Promise<boolean> {
  latest += 1;
  const number = latest;
  const id = await allowedVisitor(facts);
  // Another account was chosen meanwhile: its answer counts, whichever comes first.
  if (number !== latest) return visitorId !== null;
  visitorId = id;
  if (id === null) return false;
  const { account } = facts;
  const { appMode = 'unknown', appVersion, accountsCount } = facts;
  const people = {
    visitor: {
      id,
      desktop_app: true,
      desktop_app_version: appVersion,
      desktop_app_mode: appMode,
      desktop_platform: platform(),
      ...(Number.isFinite(accountsCount) && { desktop_accounts_count: accountsCount }),
    },
    account: { id: String(account?.account.installation.id), desktop_app: true },
  };
  const agent = loadAgent();
  if (isInitialized) agent.identify?.(people);
  else agent.initialize?.({ preferMutationObserver: true, autoFrameInstall: false, ...people });
  isInitialized = true;
  return true;
}

async function allowedVisitor({ account, appVersion }: VisitorFacts): Promise<string | null> {
  if (!appVersion || appVersion === '0.0.0') {
    return decline('dev build', { appVersion: appVersion || '(none)' });
  }
  if (!hasAgent()) return decline('this build names no analytics agent');
  if (!account) return decline('no signed-in account in this window');
  const installationId = account.account?.installation?.id;
  const userId = account.account?.user?.id;
  if (!installationId || !userId) return decline('account record has no installation/user id');
  return (await isTrackingAllowed(account)) ? `${installationId}-${userId}` : null;
}

function platform(): string {
  const known = pageBridge().platform;
  if (known) return known;
  const { userAgent } = navigator;
  if (userAgent.includes('Macintosh')) return 'darwin';
  return userAgent.includes('Windows') ? 'win32' : 'linux';
}
