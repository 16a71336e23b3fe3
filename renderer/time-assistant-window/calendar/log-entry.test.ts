// @vitest-environment node
import type { FaultRule } from '@dev/site/faults/rules';
import { ACME } from '@dev/site/testing';
import type { Task } from '@dev/site/world/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useAlert } from '@shared/page/useAlert';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { shiftDay } from './event-time';
import { calendarLogAction } from './log-action';
import { recentCalendarLogs } from './recent-logs';
import type { CalendarEdits, CalendarEntry, CalendarLogResult } from './records';
import { useCalendarEvents } from './useCalendarEvents';
import { useCalendarLogging } from './useCalendarLogging';

const MAYBE = "Lumivane didn't answer. Your time may have been saved — check before trying again.";
const UNSURE = { stored: true, instead: 'close' } as const;
const LOGS = '*/time.json';

let page: PageOnSite;
let today: string;
let task: Task;
let entries: CalendarEntry[];

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
  for (const name of ['addEventListener', 'removeEventListener']) vi.stubGlobal(name, vi.fn());
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: vi.fn() });
});
beforeEach(async () => {
  await page.begin();
  recentCalendarLogs.clear();
  const { toasts, hideToast } = useToasts();
  for (const { id } of toasts.value) hideToast(id);
  const tasks = await page.control.records(ACME, 'tasks');
  const found = tasks.find(({ name }) => name === 'Plan the week');
  if (!found) throw new Error('No task');
  task = found;
  const [approval] = await page.control.records(ACME, 'approvals');
  today = shiftDay(approval?.date ?? '', 7);
  await read();
});
afterAll(() => page.stop());

async function read(): Promise<void> {
  const calendar = useCalendarEvents();
  await calendar.loadCalendarEvents(today);
  entries = [...calendar.calendarEvents.value, ...calendar.timeBlocks.value];
}

function entryNamed(title: string): CalendarEntry {
  const entry = entries.find((one) => one.title === title);
  if (!entry) throw new Error(`No entry "${title}"`);
  return entry;
}

/** Presses the log control of an entry; `rule` names a task for time blocks. */
function press(title: string, rule?: Task): Promise<CalendarLogResult> {
  const entry = entryNamed(title);
  const edits: CalendarEdits = { taskId: task.id, taskName: task.name, projectId: task.projectId };
  const ruleGuess = rule && {
    source: 'rule' as const,
    projectId: String(entry.timeBlock?.projectId),
    taskId: String(rule.id),
    taskName: rule.name,
    reason: '',
  };
  const action = calendarLogAction(entry, entry.isTimeBlock ? null : edits, { ruleGuess });
  return useCalendarLogging().logCalendarEntry(entry, action);
}

const told = () => useToasts().toasts.value.map(({ message }) => message);
const logged = async (method = 'POST') =>
  (await page.control.requests({ method, path: '*/events/*' })).length;
const fault = (rule: FaultRule) => page.control.fault(rule);

it('logs a meeting once, however often somebody presses', async () => {
  const [first, second] = await Promise.all([press('Budget talk'), press('Budget talk')]);
  expect(first).toMatchObject({
    logged: true,
    timelog: { minutes: 52, project: { id: task.projectId }, task: { name: 'Plan the week' } },
  });
  expect(second).toEqual({ logged: false });
  const logs = await page.control.records(ACME, 'timeLogs');
  expect(logs.find(({ id }) => id === first.timelog?.id)).toMatchObject({
    description: 'Event: Budget talk',
    minutes: 52,
    timeLogged: new Date(entryNamed('Budget talk').startTime).toISOString(),
  });
  // The service doesn't tell yet.
  await page.control.settings(ACME, { eventLogDelaySeconds: 60 });
  await read();
  expect(entryNamed('Budget talk').timelog?.id).toBe(first.timelog?.id);
});

it('asks before it logs a meeting again whose log got no answer', async () => {
  await fault({ method: 'POST', path: LOGS, times: 1, fault: UNSURE });
  expect(await press('Budget talk')).toEqual({ logged: false, reload: true });
  expect(told()).toEqual([MAYBE]);
  // What is already there can't be read either.
  await fault({ method: 'GET', path: LOGS, fault: { answer: { status: 500 } } });
  expect(await press('Budget talk')).toEqual({ logged: false, openDialog: true });
  expect(await logged()).toBe(1);
});

it('leaves to the log dialog what speaks against a log', async () => {
  await press('Budget talk');
  recentCalendarLogs.clear();
  await page.control.settings(ACME, { eventLogDelaySeconds: 60 });
  expect(await press('Interview for the open position')).toMatchObject({ openDialog: true });
  await page.control.changeRecord(ACME, 'tasks', task.id, { status: 'deleted' });
  expect(await press('Supplier demo')).toEqual({ logged: false, openDialog: true });
  expect(await logged()).toBe(1);
});

it('logs nothing once the page has turned to another account', async () => {
  const tasks = { path: '*/tasks.json' };
  const held = await fault({ ...tasks, fault: { instead: 'hold' } });
  const log = press('Budget talk');
  await page.control.waitForRequests(tasks, { count: 2 });
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await held.release();
  expect(await log).toEqual({ logged: false });
  expect([await logged(), told()]).toEqual([0, []]);
});

it.each<[FaultRule['fault'], string]>([
  [
    { answer: { status: 400, body: { message: 'The timesheet is Approved' } } },
    'Cannot log time on an approved day',
  ],
  [{ answer: { status: 403 } }, "Lumivane didn't allow logging time on this time block."],
  [{ answer: { status: 500 } }, "Couldn't log this time block. Check your connection"],
  [UNSURE, MAYBE],
])('says what became of a time block after %j', async (answer, sentence) => {
  await fault({ method: 'POST', path: LOGS, fault: answer });
  expect(await press('Answer the auditor')).toEqual({ logged: false, reload: true });
  expect(told()).toEqual([expect.stringContaining(sentence)]);
});

it('logs a time block, which is nobody’s proposal any more', async () => {
  expect(await press('Answer the auditor')).toMatchObject({
    logged: true,
    timelog: { minutes: 45 },
  });
  await read();
  expect(entryNamed('Answer the auditor')).toMatchObject({
    type: 'default',
    timelog: { minutes: 45 },
  });
});

it('looks at a time block before it logs it again', async () => {
  const lost = await fault({ method: 'POST', path: LOGS, fault: UNSURE });
  await press('Answer the auditor');
  expect(await press('Answer the auditor')).toEqual({ logged: false, reload: true });
  await lost.remove();

  await fault({ method: 'POST', path: LOGS, times: 1, fault: { instead: 'close' } });
  const title = 'Prepare the client workshop';
  await press(title);
  const again = press(title);
  const { alertState, handleCancel } = useAlert();
  await vi.waitFor(() => expect(alertState.isVisible).toBe(true));
  handleCancel();
  expect(await again).toEqual({ logged: false });
  expect(await logged()).toBe(2);
});

it('logs a time block again, unasked, whose time log was deleted', async () => {
  const title = 'Answer the auditor';
  await press(title);
  const unlogged = { timeLogId: 0, loggedAt: '' };
  await page.control.changeRecord(ACME, 'events', Number(entryNamed(title).id), unlogged);
  recentCalendarLogs.clear();
  await read();
  expect(await press(title)).toMatchObject({ logged: true });
});

describe('a time block that a rule has a task for', () => {
  let project: string;
  let blockId: number;
  let elsewhere: number;

  beforeEach(async () => {
    const { id, timeBlock } = entryNamed('Answer the auditor');
    blockId = Number(id);
    project = timeBlock?.projectName ?? '';
    const projects = await page.control.records(ACME, 'projects');
    const other = projects.find(
      ({ id, status }) => id !== timeBlock?.projectId && status === 'active',
    );
    elsewhere = other?.id ?? 0;
    await page.control.changeRecord(ACME, 'events', blockId, { taskId: 0 });
    await read();
  });

  const taskOfBlock = async (): Promise<Task> => {
    const tasks = await page.control.records(ACME, 'tasks');
    const found = tasks.find(({ name }) => name === 'Answer the auditor');
    if (!found) throw new Error('No task');
    return found;
  };

  it('is given the task, then logged on it', async () => {
    const rule = await taskOfBlock();
    expect(await press(project, rule)).toMatchObject({
      logged: true,
      timelog: { minutes: 45, task: { id: rule.id } },
      filledTask: { accountUuid: page.account.uuid, taskId: rule.id },
    });
    const logs = await page.control.records(ACME, 'timeLogs');
    expect(logs.at(-1)).toMatchObject({ taskId: rule.id, minutes: 45 });
  });

  it('keeps the task when its log fails', async () => {
    await fault({ method: 'POST', path: LOGS, fault: { answer: { status: 500 } } });
    const result = await press(project, await taskOfBlock());
    expect(result).toMatchObject({ logged: false, reload: true, filledTask: {} });
    expect(told()).toHaveLength(1);
  });

  it.each<[string, () => Promise<unknown>, CalendarLogResult, string[]]>([
    [
      'it is gone',
      () => page.control.changeRecord(ACME, 'events', blockId, { status: 'deleted' }),
      { logged: false, reload: true },
      [],
    ],
    [
      'it is for another project now',
      () => page.control.changeRecord(ACME, 'events', blockId, { projectId: elsewhere }),
      { logged: false, reload: true },
      [],
    ],
    [
      'the task has moved to another project',
      async () => {
        const { id } = await taskOfBlock();
        await page.control.changeRecord(ACME, 'tasks', id, { projectId: elsewhere });
      },
      { logged: false },
      ['There was a problem editing the event'],
    ],
    [
      'the task is done',
      async () =>
        page.control.changeRecord(ACME, 'tasks', (await taskOfBlock()).id, { status: 'completed' }),
      { logged: false },
      [expect.stringContaining('completed')],
    ],
  ])('stays as it is when %s', async (_name, change, result, sentences) => {
    const rule = await taskOfBlock();
    await change();
    expect(await press(project, rule)).toEqual(result);
    expect(told()).toEqual(sentences);
    expect([await logged('PATCH'), await logged('POST')]).toEqual([0, 0]);
  });
});
