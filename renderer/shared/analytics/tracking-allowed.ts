import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { ACCOUNT_PATH, accountIn } from '@common/service/account-json';
import { pageBridge } from '../page/page-bridge';
import { logAnalytics } from './log';

const ON: readonly unknown[] = [true, 'true', 1, '1'];

/** Asks the person's site whether its people may be counted. */
export async function isTrackingAllowed(account: AccountRecord): Promise<boolean> {
  try {
    const answer = await pageBridge().apiRequest?.({
      accountUuid: account.uuid,
      url: `${account.account.installation.apiEndPoint}${ACCOUNT_PATH}`,
      method: 'GET',
    });
    if (!answer || answer.status < 200 || answer.status > 299) {
      logAnalytics('Tracking check: account.json failed', { status: answer?.status });
      return false;
    }
    const flag = trackingFlag(JSON.parse(answer.body || '{}'));
    const enabled = ON.includes(flag);
    const value = flag === undefined ? '(absent from account.json)' : String(flag);
    logAnalytics('Tracking check', { value, enabled });
    return enabled;
  } catch (error) {
    logAnalytics('Tracking check threw', { error: messageOf(error) });
    return false;
  }
}

function trackingFlag(body: unknown): unknown {
  const account = accountIn(body) ?? {};
  return 'installationTrackingEnabled' in account
    ? account.installationTrackingEnabled
    : account.trackingEnabled;
}
