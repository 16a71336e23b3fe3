import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { SiteSession } from '../session-client';
import { ACME, startTestSite, type TestSite } from '../testing';
import type { Project, Task } from '../world/records';

/* What clients of the service reason from: each change shows wherever it should. */

let test: TestSite;
let nora: SiteSession;
let jonas: SiteSession;
let task: Task;

beforeAll(async () => {
  test = await startTestSite();
});
afterAll(() => test.stop());
beforeEach(async () => {
  await test.control.reset();
  nora = await test.signedIn();
  jonas = await test.signedIn('jonas.weber@acme.example');
  task = await taskNamed('Plan the week');
});

async function taskNamed(name: string): Promise<Task> {
  const found = (await test.control.records(ACME, 'tasks')).find((one) => one.name === name);
  if (!found) throw new Error(`No task "${name}"`);
  return found;
}

async function projectNamed(name: string): Promise<Project> {
  const found = (await test.control.records(ACME, 'projects')).find((one) => one.name === name);
  if (!found) throw new Error(`No project "${name}"`);
  return found;
}

/** "2026-01-31" some days from now. */
function day(offset: number): string {
  const date = new Date();
  date.setDate(date.getDate() + offset);
  const two = (value: number): string => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

async function logsOn(date: string): Promise<unknown[]> {
  const answer = await nora.get('/projects/api/v3/time.json', {
    startDate: new Date(`${date}T00:00:00`).toISOString(),
    endDate: new Date(`${date}T23:59:59`).toISOString(),
    assignedToUserIds: 101,
    pageSize: 250,
  });
  return (answer.body as { timelogs: unknown[] }).timelogs;
}

async function logTime(date: string, fields: object = {}): Promise<number> {
  const answer = await nora.post(`/tasks/${task.id}/time_entries.json`, {
    'time-entry': {
      'person-id': 101,
      date: date.replaceAll('-', ''),
      description: 'Seating plan',
      hours: 1,
      minutes: 15,
      isbillable: true,
      ...fields,
    },
  });
  expect(answer.body).toMatchObject({ STATUS: 'OK' });
  return Number((answer.body as { timeLogId: string }).timeLogId);
}

describe('time entries', () => {
  it('show in the day they were logged on, with or without a start', async () => {
    const withStart = await logTime(day(-2), { time: '22:30' });
    const without = await logTime(day(-2));
    expect(await logsOn(day(-2))).toEqual(
      expect.arrayContaining([
        expect.objectContaining({
          id: withStart,
          minutes: 75,
          hasStartTime: true,
          timeLogged: new Date(`${day(-2)}T22:30:00`).toISOString(),
        }),
        expect.objectContaining({ id: without, hasStartTime: false, taskId: task.id }),
      ]),
    );
  });

  it('leave their old day when they move, and still answer by id', async () => {
    const id = await logTime(day(-2), { time: '10:00' });
    const [date, time] = new Date(`${day(-3)}T09:00:00`).toISOString().split(/[T.]/);
    await nora.patch(`/projects/api/v3/time/${id}.json`, {
      timelog: { date, time, isUtc: true },
    });
    expect(await logsOn(day(-2))).not.toContainEqual(expect.objectContaining({ id }));
    expect(await logsOn(day(-3))).toContainEqual(expect.objectContaining({ id, minutes: 75 }));
    const answer = await nora.get(`/projects/api/v3/time/${id}.json`);
    expect(answer.body).toMatchObject({ timelog: { deleted: false } });
  });

  it.each([
    ['marked', 200],
    [404, 404],
    [410, 410],
  ] as const)(
    'answer %s once deleted, and are in no list',
    async (deletedTimeLogAnswer, status) => {
      await test.control.settings(ACME, { deletedTimeLogAnswer });
      const id = await logTime(day(-1));
      expect((await nora.delete(`/projects/api/v3/time/${id}.json`)).status).toBe(200);
      const answer = await nora.get(`/projects/api/v3/time/${id}.json`);
      expect(answer.status).toBe(status);
      if (status === 200) expect(answer.body).toMatchObject({ timelog: { deleted: true } });
      expect(await logsOn(day(-1))).not.toContainEqual(expect.objectContaining({ id }));
    },
  );

  it.each([
    ['an archived project', 'Scan the printed pages', /archiv/],
    ['a project whose time is off', 'Find a place for the summer party', /not allowed/],
    ['a project without the right', 'Collect figures for the board', /not allowed/],
    ['a task without the right', 'Read the security notice', /not allowed/],
    ['a deleted task', 'Cancel the old phone line', /not found/],
  ])('are refused on %s', async (_what, name, words) => {
    const { id } = await taskNamed(name);
    const before = await test.control.records(ACME, 'timeLogs');
    const answer = await nora.post(`/tasks/${id}/time_entries.json`, {
      'time-entry': { date: '20260105', hours: 1, minutes: 0 },
    });
    expect(answer.status).toBeGreaterThanOrEqual(400);
    expect(JSON.stringify(answer.body)).toMatch(words);
    expect(await test.control.records(ACME, 'timeLogs')).toHaveLength(before.length);
  });
});

describe('timers', () => {
  const list = async (): Promise<{ id: number; running: boolean; duration: number }[]> =>
    ((await nora.get('/projects/api/v3/me/timers.json')).body as { timers: never[] }).timers;
  const start = async (fields: object): Promise<number> => {
    const answer = await nora.post('/projects/api/v3/me/timers.json', { timer: fields });
    return Number(answer.headers.id);
  };

  it('run at once, add their runs up and take a pushed time over', async () => {
    const { id: projectId } = await projectNamed('Everyday Work');
    const id = await start({ projectId, description: 'Calls' });
    expect(await list()).toContainEqual(expect.objectContaining({ id, running: true }));
    const path = `/projects/api/v3/me/timers/${id}`;

    await test.control.clockOffset(60_000);
    await nora.put(`${path}/pause.json`, {});
    await test.control.clockOffset(600_000);
    await nora.put(`${path}/resume.json`, {});
    await test.control.clockOffset(630_000);
    await nora.put(`${path}/pause.json`, {});
    const counted = (await list()).find((timer) => timer.id === id);
    expect(counted?.duration).toBeGreaterThanOrEqual(90);
    expect(counted?.duration).toBeLessThan(120);

    await nora.put(`${path}.json`, { timer: { seconds: 45, description: '' } });
    expect(await list()).toContainEqual(expect.objectContaining({ id, duration: 45 }));
    await nora.delete(`${path}.json`);
    expect((await nora.get(`/projects/api/v3/timers/${id}.json`)).status).toBe(404);
  });

  it('are refused a second time for one task, in the reason and in the body', async () => {
    const { id: taskId } = await taskNamed('Answer the auditor');
    await start({ taskId });
    const again = await nora.post('/projects/api/v3/me/timers.json', { timer: { taskId } });
    expect(again.status).toBe(409);
    expect(again.reason).toMatch(/timer already exists/);
    expect(JSON.stringify(again.body)).toMatch(/timer already exists/);
  });

  it.each([
    ['one', 1],
    ['many', 2],
  ] as const)('run %s at a time where the site is set so', async (runningTimers, running) => {
    await test.control.settings(ACME, { runningTimers });
    await start({ taskId: task.id + 1 });
    expect((await list()).filter((timer) => timer.running)).toHaveLength(running);
  });

  it("are nobody else's business", async () => {
    const id = await start({ taskId: (await taskNamed('Answer the auditor')).id });
    expect((await jonas.get(`/projects/api/v3/timers/${id}.json`)).status).toBe(404);
    expect((await jonas.put(`/projects/api/v3/me/timers/${id}/pause.json`, {})).status).toBe(404);
  });
});

describe('tasks', () => {
  it('show in every list once created, subtasks in the list that was named', async () => {
    const parent = await nora.post(`/projects/${task.projectId}/tasks.json`, {
      'todo-item': {
        content: 'Book the café',
        'due-date': '20260131',
        'estimated-minutes': 30,
        'responsible-party-id': 't11,101',
        tagIds: '501,502',
      },
    });
    const id = Number(parent.headers.id);
    const { affectedTasklistId } = parent.body as { affectedTasklistId: number };
    const child = await nora.post(`/tasklists/${affectedTasklistId}/tasks.json`, {
      'todo-item': { content: 'Ask for the menu', parentTaskId: id, notify: false },
    });
    const ids = [id, Number(child.headers.id)];

    for (const path of [
      `/tasklists/${affectedTasklistId}/tasks.json`,
      `/projects/${task.projectId}/tasks.json`,
    ]) {
      const { body } = await nora.get(path, { pageSize: 250, filter: 'active' });
      const found = (body as { 'todo-items': { id: number }[] })['todo-items'];
      expect(found.map((item) => item.id)).toEqual(expect.arrayContaining(ids));
    }
    const { body } = await nora.get('/projects/api/v3/tasks.json', { ids: ids.join() });
    expect(body).toMatchObject({
      tasks: [
        { id, dueDate: '2026-01-31', estimateMinutes: 30, tags: [{ id: 501 }, { id: 502 }] },
        { id: ids[1], parentTaskId: id, tasklistId: affectedTasklistId },
      ],
    });
  });

  it('are marked when completed, and gone when deleted', async () => {
    const classic = (id: number) => nora.get(`/tasks/${id}.json`);
    const sweep = async (ids: number[]): Promise<unknown> => {
      const query = {
        ids: ids.join(),
        includeCompletedTasks: 'true',
        'fields[tasks]': 'id,status',
      };
      return ((await nora.get('/projects/api/v3/tasks.json', query)).body as { tasks: unknown })
        .tasks;
    };
    const other = await taskNamed('Confirm the venue');
    await jonas.put(`/tasks/${task.id}/complete.json`);
    await jonas.delete(`/tasks/${other.id}.json`);
    expect((await classic(task.id)).body).toMatchObject({ 'todo-item': { completed: true } });
    expect((await classic(other.id)).status).toBe(404);
    expect(await sweep([task.id, other.id])).toEqual([{ id: task.id, status: 'completed' }]);
  });

  it('of a person alone show in their own list and in no project', async () => {
    await nora.post('/me/personaltasks.json', { task: { name: 'Renew passport' } });
    const own = await nora.get('/tasks.json', { searchTerm: 'renew pass' });
    expect(own.body).toMatchObject({ 'todo-items': [{ content: 'Renew passport' }] });
    const others = await jonas.get('/tasks.json', { searchTerm: 'renew pass' });
    expect(others.body).toMatchObject({ 'todo-items': [] });
    const projects = await nora.get('/projects/api/v3/projects.json', { searchTerm: 'My tasks' });
    expect(projects.body).toMatchObject({ projects: [] });
  });
});

describe('calendars', () => {
  interface Answer {
    events: { id: string; summary: string; timelog: { id: number } | null }[];
    included: { timelogs: Record<string, { minutes: number }> };
  }
  const events = async (calendar: number | string): Promise<Answer> => {
    const answer = await nora.get(`/projects/api/v3/calendars/${calendar}/events.json`, {
      startedAfterDate: day(-1),
      endedBeforeDate: day(1),
      include: 'users,timeblocks.projects,timeblocks.timelogs,timelogs',
    });
    return answer.body as Answer;
  };
  const calendarOf = async (type: string): Promise<number> => {
    const query = { calendarType: type, skipCounts: 'true' };
    const { body } = await nora.get('/projects/api/v3/calendars.json', query);
    return (body as { calendars: { id: number }[] }).calendars[0]?.id ?? 0;
  };

  it('link a logged time block to its log until the log is deleted', async () => {
    const calendar = await calendarOf('blocked_time');
    const edge = (time: string) => ({ dateTime: `${day(0)}T${time}:00.000Z`, timeZone: 'Etc/UTC' });
    const made = await nora.post(`/projects/api/v3/calendars/${calendar}/events.json`, {
      event: {
        start: edge('10:00'),
        end: edge('10:40'),
        timeblock: { projectId: task.projectId, taskId: task.id },
        description: '',
      },
    });
    const id = String(made.headers.id);
    const block = async () => {
      const { events: all, included } = await events(calendar);
      const logId = all.find((event) => event.id === id)?.timelog?.id;
      return logId && { logId, minutes: included.timelogs[logId]?.minutes };
    };
    expect(await block()).toBeUndefined();

    const path = `/projects/api/v3/calendars/${calendar}/events/${id}/timeblock/time.json`;
    const logged = await nora.post(path, { timelog: { isBillable: true } });
    const logId = Number(logged.headers.id);
    expect(await block()).toEqual({ logId, minutes: 40 });
    expect((await nora.post(path, { timelog: {} })).status).toBe(409);

    const log = `/projects/api/v3/time/${logId}.json`;
    await nora.patch(log, { timelog: { hours: 0, minutes: 55 } });
    expect(await block()).toEqual({ logId, minutes: 55 });
    await nora.delete(log);
    expect(await block()).toBeUndefined();
  });

  it("show the log of another maker's event after the delay that is set", async () => {
    await test.control.settings(ACME, { eventLogDelaySeconds: 60 });
    const calendar = await calendarOf('google');
    const budgetTalk = async () =>
      (await events(calendar)).events.find((event) => event.summary === 'Budget talk');
    const id = (await budgetTalk())?.id ?? '';
    const answer = await nora.post(
      `/projects/api/v3/calendars/${calendar}/events/${id}/time.json`,
      {
        timelog: {
          date: day(0),
          time: '10:04:00',
          isUtc: false,
          description: 'Event: Budget talk',
          minutes: 52,
          isBillable: false,
          projectId: null,
          taskId: task.id,
          tagIds: [],
        },
      },
    );
    expect(answer.body).toMatchObject({ timelog: { minutes: 52, taskId: task.id } });
    expect((await budgetTalk())?.timelog).toBeNull();
    await test.control.clockOffset(61_000);
    expect((await budgetTalk())?.timelog).toMatchObject({ id: Number(answer.headers.id) });
  });

  it('of blocked time are found by the next listing, and keep approved days closed', async () => {
    const old = await calendarOf('blocked_time');
    await test.control.removeRecord(ACME, 'calendars', old);
    expect(await calendarOf('blocked_time')).toBe(0);
    const made = await nora.post('/projects/api/v3/calendars.json', {
      calendar: { name: 'blocked_time', type: 'blocked_time' },
    });
    expect(await calendarOf('blocked_time')).toBe(Number(made.headers.id));

    const approvals = await nora.get('/projects/api/v3/time/approvals/daily.json', {
      userId: 101,
      startDate: day(-8),
      endDate: day(-6),
    });
    expect(approvals.body).toMatchObject({
      approvalsByDate: { [day(-7)]: { status: 'approved' } },
    });
    const refused = await nora.post(`/tasks/${task.id}/time_entries.json`, {
      'time-entry': { date: day(-7), hours: 1, minutes: 0 },
    });
    expect([refused.status, JSON.stringify(refused.body)]).toEqual([
      400,
      expect.stringMatching(/approv/),
    ]);
  });
});

describe('files', () => {
  const form = (name: string, content: string) => ({
    contentType: 'multipart/form-data; boundary=cut',
    body:
      `--cut\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\n` +
      `Content-Type: text/markdown\r\n\r\n${content}\r\n--cut--\r\n`,
  });

  it('count one up with every version and still tell of the old ones', async () => {
    const added = await nora.send(
      'POST',
      `/projects/${task.projectId}/files.json`,
      form('Notes.md', 'one'),
    );
    const id = String(added.headers.id);
    await jonas.send('POST', `/files/${id}.json`, form('Notes.md', 'three'));
    const path = `/projects/api/v3/files/${id}.json`;
    const newest = (await nora.get(path)).body as { file: { downloadURL: string } };
    expect(newest.file).toMatchObject({
      latestFileVersionNo: 2,
      size: 5,
      uploadedBy: { id: 104 },
    });
    const old = (await nora.get(path, { version: 1 })).body as typeof newest;
    expect(old.file).toMatchObject({ latestFileVersionNo: 2, size: 3 });
    expect(old.file.downloadURL).not.toBe(newest.file.downloadURL);
  });

  it('take uploaded bytes over once, and give them back', async () => {
    const file = (await test.control.records(ACME, 'files'))[0];
    const size = file?.versions[0]?.size ?? 0;
    const presigned = await nora.get('/projects/api/v1/pendingfiles/presignedurl.json', {
      fileName: 'Agenda.md',
      fileSize: 3,
    });
    const { url, ref } = presigned.body as { url: string; ref: string };
    const address = new URL(url);
    const storage = test.visitor(address.host);
    const sent = { body: Buffer.from([0, 200, 10]), contentType: 'text/markdown' };
    const path = address.pathname + address.search;
    expect((await storage.send('PUT', path, sent)).status).toBe(200);

    const version = { fileversion: { pendingFileRef: ref, description: '' } };
    expect((await nora.post(`/files/${file?.id}.json`, version)).status).toBe(201);
    expect((await nora.post(`/files/${file?.id}.json`, version)).status).toBe(422);
    const download = async (number: number) => {
      const query = { version: number };
      const { body } = await nora.get(`/projects/api/v3/files/${file?.id}.json`, query);
      const from = new URL((body as { file: { downloadURL: string } }).file.downloadURL);
      return nora.get(from.pathname + from.search);
    };
    expect((await download(2)).bytes).toEqual(sent.body);
    expect((await download(1)).bytes).toHaveLength(size);
    await test.control.fault({ path: '/files/*', fault: { cutBodyAt: 2 } });
    await expect(download(2)).rejects.toThrow();
  });

  it('stay locked by the one who locked them, by the clock of the service', async () => {
    await test.control.clockOffset(-600_000);
    const file = (await test.control.records(ACME, 'files'))[0];
    const path = `/projects/api/v3/files/${file?.id}`;
    const locked = await nora.put(`${path}/lock.json`);
    const { lockedAt } = (locked.body as { file: { lockedAt: string } }).file;
    const apart = Date.parse(lockedAt) - Date.parse(locked.headers.date ?? '');
    expect(Math.abs(apart)).toBeLessThan(2000);
    expect(Date.parse(lockedAt)).toBeLessThan(Date.now() - 500_000);

    expect((await jonas.put(`${path}/unlock.json`)).status).toBe(409);
    expect((await jonas.send('POST', `/files/${file?.id}.json`, form('a', 'b'))).status).toBe(423);
    const list = await nora.get('/projects/api/v3/files.json', { lockedOnly: 'true' });
    expect(list.body).toMatchObject({
      files: [
        { id: file?.id, lockedByUserId: 101 },
        { displayName: 'Team offer.txt', isLocked: true },
      ],
    });
    expect((await nora.put(`${path}/unlock.json`)).status).toBe(200);
  });
});
