import { expect, it } from 'vitest';
import type { AccountRecord } from '../accounts/records';
import type { TimerStartResult } from './records';
import {
  parseLumivanePageUrl,
  projectIdFromUrl,
  startTimerToast,
  timerTargetForTab,
  timerTargetMessage,
} from './timer-target';

const account = (uuid: string, url: string, apiEndPoint = url): AccountRecord =>
  ({ uuid, account: { installation: { url, apiEndPoint } } }) as AccountRecord;

const accounts = [
  account('a', 'https://studio.example/', 'https://api.studio.example/'),
  account('b', 'https://agency.example/'),
];

it.each([
  ['https://Studio.example/app/projects/12/tasks/345?tab=1', ['studio.example', '345', '12']],
  ['https://studio.example/app/projects/12/list', ['studio.example', null, '12']],
  [' https://studio.example/#/tasks/7 ', ['studio.example', '7', null]],
  ['https://studio.example/#/app/projects/8', ['studio.example', null, '8']],
  ['https://studio.example/#note/tasks/7', null],
  ['https://studio.example/app/tasks/new', null],
  ['ftp://studio.example/tasks/7', null],
  ['tasks/7', null],
  [undefined, null],
])('reads %s', (address, expected) => {
  const page = parseLumivanePageUrl(address);
  expect(page && [page.host, page.taskId, page.projectId]).toEqual(expected);
  expect(projectIdFromUrl(address)).toBe(expected?.[2] ?? null);
});

const site = 'https://studio.example/app';
type Tab = NonNullable<Parameters<typeof timerTargetForTab>[0]['tab']>;

it.each<[string, Partial<Tab>, object]>([
  [
    'a task within a project',
    { url: `${site}/projects/12/tasks/345` },
    { ok: true, accountUuid: 'a', kind: 'task', taskId: '345' },
  ],
  [
    'a project, on the API’s host too',
    { url: 'https://api.studio.example/projects/12' },
    { ok: true, accountUuid: 'a', kind: 'project', projectId: '12' },
  ],
  ['no address', { url: '' }, { ok: false, reason: 'no-tab' }],
  ['another page', { url: `${site}/home` }, { ok: false, reason: 'not-task' }],
  ['a page of its own kind', { type: 'external' }, { ok: false, reason: 'not-task' }],
  ['a deleted account', { accountUuid: 'gone' }, { ok: false, reason: 'not-task' }],
  ['an outside host', { url: 'https://x.example/tasks/1' }, { ok: false, reason: 'not-task' }],
  [
    'a kept tab of another account',
    { url: 'https://agency.example/app/projects/3', accountUuid: 'b' },
    { ok: false, reason: 'other-account', accountUuid: 'b', kind: 'project' },
  ],
])('finds what a timer would count on: %s', (_what, tab, expected) => {
  const shown = { url: `${site}/tasks/1`, type: null, accountUuid: null, ...tab };
  expect(timerTargetForTab({ tab: shown, currentAccountUuid: 'a', accounts })).toEqual(expected);
});

it('says which account a page belongs to, when it is known', () => {
  expect(timerTargetMessage('other-account', { accountName: 'Agency', kind: 'project' })).toBe(
    'Switch to Agency to start a timer on this project',
  );
  expect(timerTargetMessage('other-account')).toBe(
    'Switch to the account this tab belongs to, to start a timer on this task',
  );
  expect(timerTargetMessage('not-task')).toBe('Open a project or task to start a timer');
});

const task = { kind: 'task', taskName: 'Review', projectName: 'Site' } as const;
const project = { kind: 'project', projectName: 'Site' } as const;

it.each<[TimerStartResult, string | null]>([
  [{ ...task, status: 'started', synced: true }, 'success: Timer started for “Review”'],
  [
    { ...project, status: 'started' },
    'warning: Timer started for “Site”, but it isn’t synced to Lumivane yet',
  ],
  [{ status: 'exists', kind: 'project' }, 'info: A timer for this project already exists'],
  [
    { status: 'unavailable', reason: 'other-account', accountUuid: 'b', kind: 'task' },
    'info: Switch to Agency to start a timer on this task',
  ],
  [
    { ...task, status: 'task-completed' },
    'info: “Review” is already complete, so no timer was started',
  ],
  [
    { ...task, status: 'no-permission' },
    'info: You can’t log time on “Review”, so no timer was started',
  ],
  [
    { ...task, status: 'refused', reason: 'project-time-off' },
    'info: Time tracking is off in “Site”, so no timer was started',
  ],
  [
    { status: 'refused', kind: 'task', reason: 'project-archived' },
    'info: this project is archived, so no timer was started',
  ],
  [
    { status: 'refused', kind: 'task', reason: 'task-missing' },
    'error: Couldn’t find that task in Lumivane, so no timer was started',
  ],
  [
    { status: 'project-missing' },
    'error: Couldn’t load that project from Lumivane, so no timer was started',
  ],
  [
    { status: 'wrong-account' },
    'warning: The account changed before the timer could start. Try again.',
  ],
  [{ status: 'failed', message: 'No network.' }, 'error: No network.'],
  [{ status: 'failed', kind: 'task' }, 'error: Couldn’t start the timer. Try again.'],
  [{ status: 'unheard-of' as TimerStartResult['status'] }, null],
])('tells the user of %j', (result, expected) => {
  const toast = startTimerToast(result, (uuid) => (uuid === 'b' ? 'Agency' : null));
  expect(toast && `${toast.variant}: ${toast.message}`).toBe(expected);
});
