import type { AccountRecord } from '../accounts/records';
import { siteHostsOf } from '../accounts/site-hosts';
import { parseWebAddress } from '../sign-in/address';
import type { TabType, ToastVariant } from '../tabs/records';
import type { TimerStartResult } from './records';

export type TimerTargetKind = 'task' | 'project';

/** What a timer for a tab would count on, or why there can be none. */
export type TabTimerTarget =
  | { ok: true; accountUuid: string; kind: 'task'; taskId: string }
  | { ok: true; accountUuid: string; kind: 'project'; projectId: string }
  | { ok: false; reason: 'no-tab' | 'not-task' }
  | { ok: false; reason: 'other-account'; accountUuid: string; kind: TimerTargetKind };

/** The task and the project that a page of a site shows, one of them at least. */
export interface LumivanePage {
  host: string;
  taskId: string | null;
  projectId: string | null;
}

export function parseLumivanePageUrl(address: unknown): LumivanePage | null {
  const url = typeof address === 'string' ? parseWebAddress(address.trim()) : null;
  if (!url) return null;
  const taskId = idAfter('tasks', url);
  const projectId = idAfter('projects', url);
  return taskId || projectId ? { host: url.hostname, taskId, projectId } : null;
}

/** Older pages of the web app keep their route in the fragment. */
function idAfter(word: string, { pathname, hash }: URL): string | null {
  const found =
    new RegExp(`/${word}/(\\d+)`).exec(pathname) ??
    new RegExp(`^#(?:/app)?/${word}/(\\d+)`).exec(hash);
  return found?.[1] ?? null;
}

export const taskIdFromUrl = (address: unknown): string | null =>
  parseLumivanePageUrl(address)?.taskId ?? null;

export const projectIdFromUrl = (address: unknown): string | null =>
  parseLumivanePageUrl(address)?.projectId ?? null;

/** Whether the address lies on the account's site or its API's host. */
export function accountOwnsUrl(account: AccountRecord, address: string): boolean {
  return siteHostsOf(account).includes(parseWebAddress(address)?.hostname ?? '');
}

interface TimerTargetQuestion {
  tab: { url: string; type: TabType | null; accountUuid: string | null } | null | undefined;
  currentAccountUuid: string | null;
  accounts: readonly AccountRecord[];
}

export function timerTargetForTab({
  tab,
  currentAccountUuid,
  accounts,
}: TimerTargetQuestion): TabTimerTarget {
  if (!tab?.url) return { ok: false, reason: 'no-tab' };
  const accountUuid = tab.accountUuid ?? currentAccountUuid;
  const account = accounts.find(({ uuid }) => uuid === accountUuid);
  const page = parseLumivanePageUrl(tab.url);
  if (tab.type || !account || !page || !accountOwnsUrl(account, tab.url)) {
    return { ok: false, reason: 'not-task' };
  }
  const { uuid } = account;
  const { taskId, projectId } = page;
  if (uuid !== currentAccountUuid) {
    const kind = taskId ? 'task' : 'project';
    return { ok: false, reason: 'other-account', accountUuid: uuid, kind };
  }
  if (taskId) return { ok: true, accountUuid: uuid, kind: 'task', taskId };
  return { ok: true, accountUuid: uuid, kind: 'project', projectId: projectId ?? '' };
}

/** Why no timer can be started for a tab. */
export function timerTargetMessage(
  reason: string,
  { accountName, kind }: { accountName?: string | null; kind?: TimerTargetKind | null } = {},
): string {
  if (reason !== 'other-account') return 'Open a project or task to start a timer';
  const target = kind === 'project' ? 'this project' : 'this task';
  return accountName
    ? `Switch to ${accountName} to start a timer on ${target}`
    : `Switch to the account this tab belongs to, to start a timer on ${target}`;
}

export function timerTargetTooltip(kind: TimerTargetKind, shortcut?: string): string {
  const target = kind === 'project' ? 'this project' : 'this task';
  return `Start a timer on ${target}${shortcut ? ` (${shortcut})` : ''}`;
}

interface TimerToast {
  variant: ToastVariant;
  message: string;
}

/** What the user hears of a timer that was asked for in the tabbed window. */
export function startTimerToast(
  result: TimerStartResult | null | undefined,
  accountNameOf: (accountUuid: string) => string | null | undefined,
): TimerToast | null {
  if (!result) return null;
  const { kind, taskName, projectName, reason = '', accountUuid } = result;
  const project = projectName ? `“${projectName}”` : 'this project';
  const task = taskName ? `“${taskName}”` : 'this task';
  const subject = kind === 'project' ? project : task;

  switch (result.status) {
    case 'started':
      return result.synced
        ? { variant: 'success', message: `Timer started for ${subject}` }
        : {
            variant: 'warning',
            message: `Timer started for ${subject}, but it isn’t synced to Lumivane yet`,
          };
    case 'exists':
      return { variant: 'info', message: `A timer for ${subject} already exists` };
    case 'unavailable': {
      const accountName = accountUuid ? accountNameOf(accountUuid) : null;
      return { variant: 'info', message: timerTargetMessage(reason, { accountName, kind }) };
    }
    case 'task-completed':
      return {
        variant: 'info',
        message: `${subject} is already complete, so no timer was started`,
      };
    case 'refused':
      return refusalToast(reason, subject, project);
    case 'no-permission':
      return refusalToast('no-permission', subject, project);
    case 'task-missing':
    case 'project-missing': {
      const missing = result.status === 'task-missing' ? 'task' : 'project';
      return {
        variant: 'error',
        message: `Couldn’t load that ${missing} from Lumivane, so no timer was started`,
      };
    }
    case 'wrong-account':
      return {
        variant: 'warning',
        message: 'The account changed before the timer could start. Try again.',
      };
    case 'failed':
      return {
        variant: 'error',
        message: result.message || 'Couldn’t start the timer. Try again.',
      };
    default:
      return null;
  }
}

/** The reasons are those of the check before time is logged. */
function refusalToast(reason: string, subject: string, project: string): TimerToast {
  const ending = ', so no timer was started';
  if (reason === 'task-missing') {
    return { variant: 'error', message: `Couldn’t find that task in Lumivane${ending}` };
  }
  if (reason === 'project-time-off') {
    return { variant: 'info', message: `Time tracking is off in ${project}${ending}` };
  }
  if (reason === 'project-archived') {
    return { variant: 'info', message: `${project} is archived${ending}` };
  }
  return { variant: 'info', message: `You can’t log time on ${subject}${ending}` };
}
