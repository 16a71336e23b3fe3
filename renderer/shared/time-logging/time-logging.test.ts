// @vitest-environment node
import type { ApiErrorDetails } from '@common/requests/records';
import type { LogPayload, TargetIds } from '@common/time-logging/records';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { Fault } from '@dev/site/faults/rules';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { useAlreadyLoggedCheck } from './useAlreadyLoggedCheck';
import { useTargetChecks } from './useTargetChecks';
import { useTimeLogging } from './useTimeLogging';

const TODAY = tsToLocalDateStr(Date.now());
const { checkTargets, problemFromError } = useTargetChecks();
const { checkPayloads, findExistingFor, rematch } = useAlreadyLoggedCheck();

let page: PageOnSite;
let taskId: number;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
});
beforeEach(async () => {
  await page.begin();
  taskId = await taskNamed('Plan the week');
});
afterAll(() => page.stop());

async function taskNamed(name: string): Promise<number> {
  const tasks = await page.control.records(ACME, 'tasks');
  return tasks.find((task) => task.name === name)?.id ?? NaN;
}

const payload = (fields: Partial<LogPayload> = {}): LogPayload => ({
  taskId,
  description: 'Seating plan',
  minutes: 90,
  date: TODAY,
  isBillable: true,
  startTime: '09:05',
  ...fields,
});

/** Time logs that were not there when the test began. */
async function newLogs(): Promise<TimeLog[]> {
  const logs = await page.control.records(ACME, 'timeLogs');
  return logs.filter(({ description }) => description === 'Seating plan');
}

const failureOf = (call: Promise<unknown>): Promise<Error & ApiErrorDetails> =>
  call.then(
    () => Promise.reject(new Error('It was logged')),
    (error) => error,
  );

describe('logging time', () => {
  it('creates one time log, tells every window, and can change and delete it', async () => {
    const { logTime, updateTimelog, deleteTimelog } = useTimeLogging();
    const { timeLogId } = await logTime(payload({ projectId: 1 }));
    expect(await newLogs()).toMatchObject([
      {
        id: Number(timeLogId),
        userId: page.account.account.user.id,
        taskId,
        minutes: 90,
        timeLogged: new Date(`${TODAY}T09:05:00`).toISOString(),
        hasStartTime: true,
        isBillable: true,
      },
    ]);
    expect(page.desktop.broadcastTimeLogged).toHaveBeenCalledOnce();

    const start = new Date(`${TODAY}T00:30:00`).getTime();
    await updateTimelog(timeLogId, { minutes: 120, start });
    const timeLogged = new Date(start).toISOString();
    expect(await newLogs()).toMatchObject([{ minutes: 120, timeLogged }]);
    await deleteTimelog(timeLogId);
    expect(await newLogs()).toMatchObject([{ deletedAt: expect.any(String) }]);
    expect(page.desktop.broadcastTimeLogged).toHaveBeenCalledOnce();
  });

  it('ends with what was said last when the change before it is slow', async () => {
    const { logTime, updateTimelog } = useTimeLogging();
    const { timeLogId } = await logTime(payload());
    await page.control.fault({ method: 'PATCH', fault: { delayMs: 300 }, times: 1 });
    await Promise.all([60, 45].map((minutes) => updateTimelog(timeLogId, { minutes })));
    expect(await newLogs()).toMatchObject([{ minutes: 45 }]);
  });

  it('logs to a project without a task, and without a start', async () => {
    const projectId = (await page.control.records(ACME, 'projects'))[0]?.id;
    await useTimeLogging().logTime(payload({ taskId: '0', projectId, startTime: '' }));
    expect(await newLogs()).toMatchObject([{ projectId, hasStartTime: false }]);
  });

  it('logs a calendar entry, with the id from the answer or from its header', async () => {
    const events = await page.control.records(ACME, 'events');
    const calendars = await page.control.records(ACME, 'calendars');
    const plain = calendars.filter(({ type, userId }) => type === 'google' && userId === 101);
    const [first, second] = events.filter(({ calendarId }) =>
      plain.some(({ id }) => id === calendarId),
    );
    const { logTimeForCalendarEvent } = useTimeLogging();
    const one = await logTimeForCalendarEvent({ ...payload(), eventId: first?.id ?? 0 });
    await page.control.fault({ path: '*/time.json', fault: { merge: { timelog: null } } });
    const two = await logTimeForCalendarEvent({ ...payload(), eventId: second?.id ?? 0 });
    const logs = await newLogs();
    expect(logs.map(({ id }) => id)).toEqual([one, two].map(({ timeLogId }) => Number(timeLogId)));
    expect(logs).toMatchObject([{ minutes: 90 }, { minutes: 90 }]);
    expect(page.desktop.broadcastTimeLogged).toHaveBeenCalledTimes(2);
  });

  it.each<[string, Fault, ApiErrorDetails, number]>([
    ['saved, then no answer', { stored: true, instead: 'close' }, { maybeSaved: true }, 1],
    ['saved, half an answer', { stored: true, cutBodyAt: 5 }, { maybeSaved: true }, 1],
    ['no answer', { instead: 'close' }, { maybeSaved: true }, 0],
    ['not available', { answer: { status: 503 } }, { status: 503 }, 0],
    ['no permission', { answer: { status: 403 } }, { status: 403 }, 0],
    [
      'an answer without the id',
      { merge: { timeLogId: null } },
      { message: 'Failed to log time - unexpected response' } as ApiErrorDetails,
      1,
    ],
  ])('fails once and says what is known: %s', async (_name, fault, known, stored) => {
    await page.control.fault({ path: '*/time_entries.json', fault });
    const error = await failureOf(useTimeLogging().logTime(payload()));
    const { maybeSaved, status } = error;
    expect(error).toMatchObject(known);
    expect({ maybeSaved, status }).toEqual({ maybeSaved: known.maybeSaved, status: known.status });
    expect(await newLogs()).toHaveLength(stored);
    expect(await page.control.requests({ path: '*/time_entries.json' })).toHaveLength(1);
    expect(page.desktop.broadcastTimeLogged).not.toHaveBeenCalled();
  });

  it.each<[string, () => Promise<unknown>]>([
    ['without a target', () => useTimeLogging().logTime(payload({ taskId: 0 }))],
    ['to an id that climbs', () => useTimeLogging().logTime(payload({ taskId: '..' }))],
    [
      'for an account without an address',
      () => {
        const account = accountRecord('nowhere');
        account.account.installation.apiEndPoint = '';
        return useTimeLogging().logTime(payload(), { account });
      },
    ],
    [
      'without an account',
      () => {
        useAccountStore().currentAccount = null;
        return useTimeLogging().logTime(payload());
      },
    ],
    [
      'to a site that is not trusted',
      () => {
        page.trust(false);
        return useTimeLogging()
          .logTime(payload())
          .finally(() => page.trust(true));
      },
    ],
  ])('says that nothing was sent %s', async (_name, log) => {
    expect(await failureOf(log())).toMatchObject({ notSent: true });
    expect(await newLogs()).toEqual([]);
  });

  it('stays with the account that it was given', async () => {
    const { account } = page;
    useAccountStore().setCurrentAccount(accountRecord('kestrel'), true);
    await useTimeLogging().logTime(payload(), { account });
    expect(await newLogs()).toMatchObject([{ userId: account.account.user.id }]);
  });
});

/** What stands in the way of each, before the log and in the service's refusal. */
const TARGETS: [task: string, found: string | null, refused: string | null][] = [
  ['Plan the week', null, null],
  ['Scan the printed pages', 'project-archived', 'project-archived'],
  ['Ask about recording rooms', 'project-archived', 'project-archived'],
  ['Return the rented tables', 'project-completed', 'task-completed-refused'],
  ['Send the signed contract', 'task-completed', 'task-completed-refused'],
  ['Find a place for the summer party', 'project-time-off', 'no-permission'],
  ['Collect figures for the board', 'no-permission', 'no-permission'],
  ['Read the security notice', 'task-no-permission', 'no-permission'],
  ['Cancel the old phone line', 'task-missing', 'task-missing'],
];

describe('the target check', () => {
  it.each(['usual', 'other'] as const)('looks all up at once (%s lists)', async (listForm) => {
    await page.control.settings(ACME, { listForm });
    const projects = await page.control.records(ACME, 'projects');
    const projectNamed = (name: string) => projects.find((one) => one.name === name)?.id;
    const targets: TargetIds[] = await Promise.all(
      TARGETS.map(async ([name]) => ({ taskId: await taskNamed(name) })),
    );
    targets.push({ projectId: projectNamed('Winter Fair Stand') }, { taskId: 0, projectId: '0' });
    targets.push({ projectId: String(projectNamed('Board Papers')) });
    await page.control.clearRequests();
    const { problems, checked } = await checkTargets(targets);
    const codes = problems.map((problem) => problem?.code ?? null);
    const expected = TARGETS.map(([, found]) => found);
    expect(codes).toEqual([...expected, 'project-completed', null, 'no-permission']);
    expect(checked).toBe(true);
    expect(await page.control.requests({ method: 'GET' })).toHaveLength(3);
  });

  it('explains a refused log in the same words', async () => {
    const codes = [];
    for (const [name] of TARGETS.slice(1)) {
      const target = payload({ taskId: await taskNamed(name) });
      const error = await failureOf(useTimeLogging().logTime(target));
      codes.push(problemFromError(error, target)?.code);
    }
    expect(codes).toEqual(TARGETS.slice(1).map(([, , refused]) => refused));
  });
});

describe('the already-logged check', () => {
  it('finds what the service has, also after an answer that was lost', async () => {
    expect(await findExistingFor(payload())).toBeNull();
    const fault: Fault = { stored: true, instead: 'close' };
    await page.control.fault({ path: '*/time_entries.json', fault });
    await failureOf(useTimeLogging().logTime(payload()));

    const another = await taskNamed('Confirm the venue');
    const payloads = [payload(), payload({ taskId: another }), payload({ startTime: '14:00' })];
    const { matches, timelogs, userId } = await checkPayloads(payloads);
    expect(matches).toMatchObject([{ matchedBy: 'overlap', minutes: 90 }, null, null]);
    expect(rematch(payload({ startTime: '' }), timelogs, userId)?.matchedBy).toBe('duration');
  });

  it('finds a log without a start time west of where the account is at home', async () => {
    await useTimeLogging().logTime(payload({ startTime: '' }));
    vi.stubEnv('TZ', 'America/Los_Angeles');
    const found = await findExistingFor(payload({ startTime: '' }));
    vi.unstubAllEnvs();
    expect(found).toMatchObject({ date: TODAY, minutes: 90 });
  });

  it('asks nothing without a target or time', async () => {
    await page.control.clearRequests();
    const answer = await checkPayloads([payload({ taskId: null }), payload({ minutes: 0 })]);
    expect(answer).toMatchObject({ matches: [null, null], timelogs: [], checked: false });
    expect(await page.control.requests()).toEqual([]);
  });
});

describe('a check that cannot tell', () => {
  const checkBoth = () =>
    Promise.all([checkTargets([payload()]), checkPayloads([payload()])] as const);
  const nothing = [
    { problems: [null], checked: false },
    { matches: [null], timelogs: null, checked: false },
  ];

  it.each<[string, Fault]>([
    ['is refused', { answer: { status: 403 } }],
    ['meets a broken service', { answer: { status: 503 } }],
    ['gets something else', { answer: { body: { tasks: null } } }],
    ['gets no answer in time', { instead: 'hold' }],
  ])('lets the log go ahead when it %s', async (_name, fault) => {
    await page.control.fault({ method: 'GET', fault });
    expect(await checkBoth()).toMatchObject(nothing);
  });

  it('forgets what it found for an account that was left meanwhile', async () => {
    taskId = await taskNamed('Cancel the old phone line');
    await page.control.fault({ method: 'GET', fault: { delayMs: 100 } });
    const answers = checkBoth();
    useAccountStore().setCurrentAccount(accountRecord('kestrel'), true);
    expect(await answers).toMatchObject(nothing);
  });
});
