// @vitest-environment node
import type { TimerRecord } from '@common/timers/records';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { statusLine } from './status-line';
import { useBulkLog } from './useBulkLog';

const HOUR = 3600;

let page: PageOnSite;
let tasks: number[];
let scope = effectScope();
const onLogged = vi.fn();

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
  vi.stubGlobal('localStorage', { getItem: () => 'true', setItem: vi.fn() });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
beforeEach(async () => {
  vi.clearAllMocks();
  await page.begin();
  const open = (await page.control.records(ACME, 'tasks')).filter(({ status }) => status === 'new');
  tasks = open.slice(0, 4).map(({ id }) => id);
});
afterAll(() => page.stop());

/** Opens the dialog on timers of an hour each, "1", "2" and so on. */
async function open(...timers: Partial<TimerRecord>[]) {
  const documents = timers.map((fields, index) => {
    const id = `${index + 1}`;
    const timer = newTimerRecord({ name: id, time: HOUR, ...fields }, id, Date.now());
    return { ...timer, unconfirmedLog: fields.unconfirmedLog };
  });
  page.desktop.dbLoadTimers.mockResolvedValue(documents);
  page.desktop.dbDeleteById.mockResolvedValue(1);
  const store = useTimerStore();
  await store.loadTimers();
  scope.stop();
  scope = effectScope();
  const dialog = scope.run(() => useBulkLog(documents, onLogged));
  if (!dialog) throw new Error('The dialog did not open');
  const { rows, run } = dialog;
  await vi.waitFor(() => expect(run.isChecking).toBe(false), 5000);
  return {
    ...dialog,
    states: () => rows.value.map(({ status }) => status),
    line: () => statusLine(rows.value, run),
    left: () => store.timers.map(({ _id }) => _id),
  };
}

const entriesOf = (taskId?: number) => ({ path: `*/tasks/${taskId}/time_entries.json` });

async function logsOf(taskId?: number): Promise<TimeLog[]> {
  const logs = await page.control.records(ACME, 'timeLogs');
  return logs.filter((log) => log.taskId === taskId && log.description === 'Bulk');
}

it('logs each timer at most once, keeps those that failed, and sends only them again', async () => {
  const [fine, refused, unanswered] = tasks;
  const { control } = page;
  const refusal = { answer: { status: 503 } };
  await control.fault({ ...entriesOf(refused), fault: refusal, times: 1 });
  await control.fault({ ...entriesOf(unanswered), fault: { stored: true, instead: 'close' } });
  const timers = [fine, refused, unanswered].map((taskId) => ({ taskId, description: 'Bulk' }));
  const { log, states, line, left } = await open(...timers);

  await Promise.all([log(), log()]);
  expect(states()).toEqual(['logged', 'failed', 'uncertain']);
  expect(line()).toBe(
    '1 logged, 1 failed (kept with their time, so you can retry them), 1 may have been logged (check Lumivane before logging them again).',
  );
  expect(left()).toEqual(['2', '3']);
  expect(onLogged).toHaveBeenCalledWith(['1']);

  await log();
  expect(states()).toEqual(['logged', 'logged', 'uncertain']);
  expect(left()).toEqual(['3']);
  for (const task of timers) expect(await logsOf(task.taskId)).toHaveLength(1);
});

it('leaves a timer what it counted while the dialog was open', async () => {
  const { log, rows, left } = await open({ taskId: tasks[0] }, { taskId: tasks[1] });
  const store = useTimerStore();
  await store.updateTimer('1', { time: HOUR + 12 * 60 });
  await log();
  expect(left()).toEqual(['1']);
  expect(store.timers[0]).toMatchObject({ time: 12 * 60, active: false });
  expect(rows.value[0]?.warnings).toEqual([expect.stringContaining('another 12m')]);
});

it('waits for a task where one is missing', async () => {
  const [task = NaN] = tasks;
  const { rows, canLog, setTask, log, states, line } = await open({}, { projectId: 1, time: 0 });
  expect(line()).toBe('2 timers need fixing or unticking before anything is logged.');
  const [first, second] = rows.value;
  if (!first || !second) throw new Error('No rows');
  second.included = false;
  setTask(first, { id: task, content: 'Chosen' });
  expect(canLog.value).toBe(true);
  await log();
  expect(states()).toEqual(['logged', 'pending']);
});

it('says why the service refuses a log, and sends it again on a task', async () => {
  const { control } = page;
  const projects = await control.records(ACME, 'projects');
  const project = projects.find(({ timelogRequiresTask }) => timelogRequiresTask);
  const tasksThere = await control.records(ACME, 'tasks');
  const task = tasksThere.find(({ projectId }) => projectId === project?.id);
  const { rows, summed, log, setTask, states } = await open({ projectId: project?.id });
  const [row] = rows.value;
  if (!row || !task) throw new Error('No row or task');
  await log();
  const error = 'Lumivane refused it: Time here needs a task.';
  expect(row).toMatchObject({ status: 'failed', error, isRefused: true });
  setTask(row, { id: task.id, content: task.name });
  await log();
  expect(states()).toEqual(['logged']);
  expect(summed.value).toHaveLength(1);
});

it('leaves out what is logged already, and what can not be logged', async () => {
  const [task] = tasks;
  const timer = { taskId: task, description: 'Bulk' };
  const first = await open(timer);
  await first.log();
  const { rows, line, canLog } = await open(timer, { taskId: 999_999 });
  expect(rows.value.map(({ included }) => included)).toEqual([false, false]);
  expect(rows.value[0]?.alreadyLogged).toMatchObject({ minutes: 60 });
  expect(line()).toBe("1 timer can't be logged to its task or project and will be skipped.");
  expect(canLog.value).toBe(false);
});

it('leaves out what may have been logged before the app ended', async () => {
  const unconfirmedLog = { minutes: 60, sentAt: Date.now() };
  const timer = { taskId: tasks[0], unconfirmedLog };
  const { rows, canLog, log, states } = await open(timer);
  expect(canLog.value).toBe(false);
  for (const row of rows.value) row.included = true;
  await log();
  expect(states()).toEqual(['logged']);
});

it('logs nothing more once the account was switched', async () => {
  const [first, second] = tasks;
  const { log, rows } = await open({ taskId: first }, { taskId: second });
  page.desktop.broadcastTimeLogged.mockImplementation(() =>
    useAccountStore().setCurrentAccount(accountRecord('other'), true),
  );
  await log();
  expect(rows.value.map(({ status, error }) => [status, error])).toEqual([
    ['logged', ''],
    ['failed', 'The account was switched, so it was not logged'],
  ]);
  expect(await page.control.requests(entriesOf(second))).toEqual([]);
});

it.each([
  ['deletes', false, []],
  ['resets', true, [{ running: false, duration: 0 }]],
])(
  '%s a timer whose account was left while its time was on its way',
  async (_does, resetsTimers, there) => {
    const { account, control, desktop } = page;
    const isOwn = ({ userId }: { userId: number }) => userId === account.account.user.id;
    const timers = await control.records(ACME, 'timers');
    const running = timers.find((timer) => timer.running && isOwn(timer));
    const { id: lumivaneTimerId, taskId } = running ?? {};
    useAccountStore().accounts = [account, accountRecord('other')];
    const timer = { taskId, lumivaneTimerId, isSynced: true, uuid: account.uuid };
    const { log, rows, options } = await open(timer);
    options.resetsTimers = resetsTimers;
    const documents = await desktop.dbLoadTimers();
    desktop.dbLoadTimers.mockImplementation(async ({ uuid } = {}) => (uuid ? [] : documents));

    const entries = entriesOf(taskId);
    const answer = await control.fault({ ...entries, fault: { stored: true, instead: 'hold' } });
    const isLogged = log();
    await control.waitForRequests(entries);
    await useTimerStore().loadTimers('other');
    await answer.release();
    await isLogged;
    expect(rows.value[0]).toMatchObject({ status: 'logged', warnings: [] });
    const left = (await control.records(ACME, 'timers')).filter(({ id }) => id === lumivaneTimerId);
    expect(left).toEqual(there.map((fields) => expect.objectContaining(fields)));
    const stored = { _id: '1', time: 0 };
    if (resetsTimers) {
      expect(desktop.dbEditTimer).toHaveBeenCalledWith(expect.objectContaining(stored));
    } else expect(desktop.dbDeleteById).toHaveBeenCalledWith('1');
  },
);
