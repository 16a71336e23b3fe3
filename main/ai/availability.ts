import type { AIReport, AIState } from '@common/ai/records';
import { messageOf } from '@common/errors/message-of';
import type { DataManager } from '@main/data/data-manager';
import { getAIFeaturesPolicy } from '@main/shared/build-identity';
import { log } from '@main/shared/logger';
import { sendToOwnPages } from '@main/shared/registration';
import { readSettings } from '@main/shared/settings';
import { createAISession } from './ai-session';
import { apiRootOf, askSite } from './site-check';

type Data = Pick<DataManager, 'getAccount' | 'loadSettings'>;

const REPORTS: readonly unknown[] = ['forbidden', 'credits-exhausted', 'succeeded'];

export const session = createAISession();
const runningChecks = new Map<string, Promise<boolean>>();
let data: Data | null = null;

/** The accounts and settings that decide; start-up hands them over once. */
export function followData(source: Data): void {
  data = source;
}

export async function getState(): Promise<AIState> {
  const settings = data && (await readSettings(data));
  return {
    policy: getAIFeaturesPolicy(),
    enabled: settings?.aiFeaturesEnabled ?? true,
    accounts: session.snapshot(),
  };
}

/** The user's switch was turned. */
export function notifySwitchChanged(): void {
  void push();
}

/** Asks the account's site, once unless forced. Answers whether that changed the account's state. */
export function checkSite(accountUuid: unknown, { force = false } = {}): Promise<boolean> {
  if (typeof accountUuid !== 'string' || !accountUuid) return Promise.resolve(false);
  const running = runningChecks.get(accountUuid);
  if (running) return running;
  if (getAIFeaturesPolicy() === 'off' || !session.claimSiteCheck(accountUuid, { force })) {
    return Promise.resolve(false);
  }
  const check = runCheck(accountUuid).finally(() => runningChecks.delete(accountUuid));
  runningChecks.set(accountUuid, check);
  return check;
}

/** What a page learned from a request. */
export function takeReport(report: AIReport | null): boolean {
  const { accountUuid, type } = report ?? {};
  if (!report || typeof accountUuid !== 'string' || !accountUuid) return false;
  if (!REPORTS.includes(type) || !record(accountUuid, report)) return false;
  log('INFO', 'AI', 'AI availability changed for an account', { accountUuid, type });
  return true;
}

export function forgetAccount(accountUuid: string): void {
  if (session.forget(accountUuid)) void push();
}

async function runCheck(accountUuid: string): Promise<boolean> {
  try {
    record(accountUuid, { type: 'site-checking' });
    const account = (await data?.getAccount({ uuid: accountUuid })) ?? null;
    const root = apiRootOf(account);
    if (!account || !root) {
      session.releaseSiteCheck(accountUuid);
      if (session.has(accountUuid)) record(accountUuid, { type: 'site-cancelled' });
      return false;
    }
    const verdict = await askSite(account, root);
    // Deleted while its site answered.
    return session.has(accountUuid) && record(accountUuid, { type: 'site', ...verdict });
  } catch (error) {
    log('WARN', 'AI', 'Site AI check failed', { accountUuid, error: messageOf(error) });
    if (session.has(accountUuid)) {
      record(accountUuid, { type: 'site', allowed: null, reason: null });
    }
    return false;
  }
}

function record(accountUuid: string, event: Parameters<typeof session.record>[1]): boolean {
  const changed = session.record(accountUuid, event);
  if (changed) void push();
  return changed;
}

async function push(): Promise<void> {
  sendToOwnPages('ai-state-changed', await getState());
}
