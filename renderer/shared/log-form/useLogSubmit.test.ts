// @vitest-environment node
import { tsToLocalDateStr } from '@common/time/local-day';
import type { LogPayload } from '@common/time-logging/records';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, ref, type EffectScope } from 'vue';
import { useLogSubmit, type LogSubmit } from './useLogSubmit';

const POSTS = { path: '*/time_entries.json' };
const { alertState, closeAlert, handleConfirm } = useAlert();

let page: PageOnSite;
let form: LogPayload;
let scope: EffectScope;
let log: LogSubmit;
const afterLog = vi.fn(async () => '');
const closeWindow = vi.fn();
const storage = new Map<string, string>();

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
  vi.stubGlobal('localStorage', { setItem: storage.set.bind(storage) });
  vi.stubGlobal('addEventListener', vi.fn());
  vi.stubGlobal('removeEventListener', vi.fn());
});
beforeEach(async () => {
  vi.clearAllMocks();
  await page.begin();
  form = {
    taskId: await taskNamed('Plan the week'),
    description: 'Seating plan',
    minutes: 90,
    date: tsToLocalDateStr(Date.now()),
    isBillable: true,
    startTime: '',
  };
  openForm();
});
afterAll(() => page.stop());

function openForm(timerId?: string): void {
  scope?.stop();
  scope = effectScope();
  const shown = ref(form);
  const options = { component: 'QuickLogTime', timerId, afterLog, closeWindow };
  log = scope.run(() =>
    useLogSubmit({ ...options, target: () => shown.value, payload: () => shown.value }),
  ) as LogSubmit;
}

async function taskNamed(name: string): Promise<number> {
  const tasks = await page.control.records(ACME, 'tasks');
  return tasks.find((task) => task.name === name)?.id ?? NaN;
}

async function newLogs(): Promise<TimeLog[]> {
  const logs = await page.control.records(ACME, 'timeLogs');
  return logs.filter(({ description }) => description === 'Seating plan');
}

/** Presses and answers the alert that follows. */
async function submitAndRead(): Promise<{ title: string; tone: string }> {
  const submitted = log.submit();
  await vi.waitFor(() => expect(alertState.isVisible).toBe(true), 5000);
  const { title, tone } = alertState;
  closeAlert();
  await submitted;
  return { title, tone };
}

it('logs once, however often the button is pressed, then closes', async () => {
  await Promise.all([log.submit(), log.submit(), log.submit()]);
  await log.submit({ skipAlreadyLoggedCheck: true });
  expect(await newLogs()).toHaveLength(1);
  expect(afterLog).toHaveBeenCalledOnce();
  expect(closeWindow).toHaveBeenCalledOnce();
  expect(storage.get('billable')).toBe('true');
});

it('asks before it logs more than a day', async () => {
  form.minutes = 145 * 60;
  expect(await submitAndRead()).toMatchObject({ title: 'Check the time' });
  expect(await newLogs()).toEqual([]);
  const submitted = log.submit();
  await vi.waitFor(() => expect(alertState.message).toContain('145h'));
  handleConfirm();
  await submitted;
  expect(await newLogs()).toHaveLength(1);
});

it.each([
  ['no answer', { stored: true, instead: 'close' as const }],
  ['an answer that confirms nothing', { merge: { timeLogId: null } }],
])('says that the time may be saved after %s, and finds it at the next try', async (_, fault) => {
  await page.control.fault({ ...POSTS, fault, times: 1 });
  expect(await submitAndRead()).toEqual({ title: 'Not confirmed', tone: 'warning' });
  expect([afterLog, closeWindow].flatMap(({ mock }) => mock.calls)).toEqual([]);

  await log.submit();
  expect(log.existing.value).toMatchObject({ minutes: 90, description: 'Seating plan' });
  expect(await newLogs()).toHaveLength(1);

  // Only the person's word logs it again.
  await log.submit({ skipAlreadyLoggedCheck: true });
  expect(await newLogs()).toHaveLength(2);
  expect(closeWindow).toHaveBeenCalledOnce();
});

it('asks before it logs again when nobody can tell whether the first log arrived', async () => {
  await page.control.fault({ ...POSTS, fault: { stored: true, instead: 'close' }, times: 1 });
  await page.control.fault({ path: '*/time.json', fault: { answer: { status: 503 } } });
  await submitAndRead();
  expect((await submitAndRead()).title).toBe('Not confirmed');
  expect(await newLogs()).toHaveLength(1);

  const submitted = log.submit();
  await vi.waitFor(() => expect(alertState.type).toBe('confirm'), 5000);
  expect(alertState.message).toContain('The 1h 30m sent on');
  handleConfirm();
  await submitted;
  expect(await newLogs()).toHaveLength(2);
});

it('knows of a timer’s log also when the app ended before the answer', async () => {
  const timer: Partial<TimerRecord> = { _id: '7' };
  page.desktop.dbLoadTimers.mockImplementation(async () => [{ ...timer } as TimerRecord]);
  page.desktop.dbEditTimer.mockImplementation(async (edit) => {
    Object.assign(timer, edit);
    return 1;
  });
  form.date = '2020-01-01';
  openForm('7');
  await page.control.fault({ ...POSTS, fault: { answer: { status: 503 } }, times: 1 });
  await submitAndRead();
  expect(timer.unconfirmedLog).toBeNull();

  const answer = await page.control.fault({ ...POSTS, fault: { instead: 'hold' }, times: 1 });
  void log.submit();
  await page.control.waitForRequests(POSTS, { count: 2 });
  expect(timer.unconfirmedLog).toMatchObject({ minutes: 90 });

  // The timer was started again since: the check of existing logs looks elsewhere.
  form.date = '2020-01-02';
  openForm('7');
  expect((await submitAndRead()).title).toBe('Not confirmed');
  expect(await page.control.requests(POSTS)).toHaveLength(2);
  await answer.release();
});

it.each([
  [{ status: 401 }, 'Check your connection and try again. You may need to sign in again.'],
  [{ status: 422, body: { message: 'Needs a task.' } }, 'Lumivane refused it: Needs a task.'],
  [{ status: 503 }, 'Check your connection and try again.'],
])('says after the answer %j what may help', async (answer, advice) => {
  await page.control.fault({ ...POSTS, fault: { answer }, times: 1 });
  const submitted = log.submit();
  const message = `Couldn't log the time. ${advice}`;
  await vi.waitFor(() => expect(alertState).toMatchObject({ isVisible: true, message }), 5000);
  closeAlert();
  await submitted;
});

it('tells a refusal in words that help, and blocks another try', async () => {
  await page.control.fault({ ...POSTS, fault: { answer: { status: 404 } } });
  await log.submit();
  expect(log.problem.value).toMatchObject({ code: 'task-missing' });
  await log.submit();
  expect(await page.control.requests(POSTS)).toHaveLength(1);
  expect(log.isSubmitting.value).toBe(false);
});

it('shows what speaks against the target before it logs', async () => {
  const tasks = await page.control.records(ACME, 'tasks');
  form.taskId = tasks.find(({ status }) => status === 'completed')?.id;
  openForm();
  await log.submit();
  expect(log.problem.value).toMatchObject({ severity: 'warn' });
  expect(await page.control.requests(POSTS)).toEqual([]);
  await log.submit({ skipAlreadyLoggedCheck: true });
  expect(await page.control.requests(POSTS)).toHaveLength(1);
});

it('sends nothing when the account changes while it asks', async () => {
  const submitted = log.submit();
  useAccountStore().setCurrentAccount(accountRecord('other'), true);
  await submitted;
  expect(await page.control.requests(POSTS)).toEqual([]);
});
