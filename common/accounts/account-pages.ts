import { parseWebAddress } from '../sign-in/address';
import type { AccountRecord } from './records';

/** The account's site, without a last slash. */
export function siteUrlOfAccount({ account }: AccountRecord): string | null {
  const url = account?.installation?.url;
  return parseWebAddress(url) ? url.replace(/\/+$/, '') : null;
}

export function taskUrlFor(account: AccountRecord, taskId: unknown): string | null {
  const id = Number(taskId);
  const site = siteUrlOfAccount(account);
  return site && Number.isSafeInteger(id) && id > 0 ? `${site}/app/tasks/${id}` : null;
}

export function workloadPlannerUrlFor(account: AccountRecord): string | null {
  const site = siteUrlOfAccount(account);
  return site && `${site}/app/planning/workload`;
}
