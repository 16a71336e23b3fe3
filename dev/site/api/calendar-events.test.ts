import { beforeEach, expect, it } from 'vitest';
import { day, siteScene } from '../test-scene';
import { ACME } from '../testing';
import { localDay } from '../world/local-time';
import type { Task } from '../world/records';

const scene = siteScene();
let task: Task;

beforeEach(async () => {
  task = await scene.taskNamed('Plan the week');
});

interface Answer {
  events: { id: string; summary: string; timelog: { id: number } | null }[];
  included: { timelogs: Record<string, { minutes: number }> };
}
const events = async (calendar: number | string): Promise<Answer> => {
  const answer = await scene.nora.get(`/projects/api/v3/calendars/${calendar}/events.json`, {
    startedAfterDate: day(-1),
    endedBeforeDate: day(1),
    include: 'users,timeblocks.projects,timeblocks.timelogs,timelogs',
  });
  return answer.body as Answer;
};
const calendarOf = async (type: string): Promise<number> => {
  const query = { calendarType: type, skipCounts: 'true' };
  const { body } = await scene.nora.get('/projects/api/v3/calendars.json', query);
  return (body as { calendars: { id: number }[] }).calendars[0]?.id ?? 0;
};

it('link a logged time block to its log until the log is deleted', async () => {
  const calendar = await calendarOf('blocked_time');
  const edge = (time: string) => ({ dateTime: `${day(0)}T${time}:00.000Z`, timeZone: 'Etc/UTC' });
  const work = { projectId: task.projectId, taskId: task.id };
  const made = await scene.nora.post(`/projects/api/v3/calendars/${calendar}/events.json`, {
    event: {
      start: edge('10:00'),
      end: edge('10:40'),
      timeblock: work,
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
  const logged = await scene.nora.post(path, { timelog: { isBillable: true } });
  const logId = Number(logged.headers.id);
  expect(await block()).toEqual({ logId, minutes: 40 });
  expect((await scene.nora.post(path, { timelog: {} })).status).toBe(409);

  const log = `/projects/api/v3/time/${logId}.json`;
  const event = {
    start: edge('11:00'),
    end: edge('11:50'),
    timeblock: { ...work, timelogId: logId },
  };
  await scene.nora.patch(`/projects/api/v3/calendars/${calendar}/events/${id}.json`, { event });
  expect(await block()).toEqual({ logId, minutes: 50 });
  expect((await scene.nora.get(log)).body).toMatchObject({
    timelog: { timeLogged: edge('11:00').dateTime },
  });
  await scene.nora.patch(log, { timelog: { hours: 0, minutes: 55 } });
  expect(await block()).toEqual({ logId, minutes: 55 });
  await scene.nora.delete(log);
  expect(await block()).toBeUndefined();
});

it("show the log of another maker's event after the delay that is set", async () => {
  await scene.test.control.settings(ACME, { eventLogDelaySeconds: 60 });
  const calendar = await calendarOf('google');
  const budgetTalk = async () =>
    (await events(calendar)).events.find((event) => event.summary === 'Budget talk');
  const id = (await budgetTalk())?.id ?? '';
  const answer = await scene.nora.post(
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
  await scene.test.control.clockOffset(61_000);
  expect((await budgetTalk())?.timelog).toMatchObject({ id: Number(answer.headers.id) });
});

it('of blocked time are found by the next listing, and keep approved days closed', async () => {
  const old = await calendarOf('blocked_time');
  await scene.test.control.removeRecord(ACME, 'calendars', old);
  expect(await calendarOf('blocked_time')).toBe(0);
  const made = await scene.nora.post('/projects/api/v3/calendars.json', {
    calendar: { name: 'blocked_time', type: 'blocked_time' },
  });
  expect(await calendarOf('blocked_time')).toBe(Number(made.headers.id));

  const approvals = await scene.nora.get('/projects/api/v3/time/approvals/daily.json', {
    userId: 101,
    startDate: day(-8),
    endDate: day(-6),
  });
  expect(approvals.body).toMatchObject({
    approvalsByDate: { [day(-7)]: { status: 'approved' } },
  });
  const refused = await scene.nora.post(`/tasks/${task.id}/time_entries.json`, {
    'time-entry': { date: day(-7), hours: 1, minutes: 0 },
  });
  expect([refused.status, JSON.stringify(refused.body)]).toEqual([
    400,
    expect.stringMatching(/approv/),
  ]);
});

it('name a calendar that people subscribe to by its address', async () => {
  const { body } = await scene.nora.get('/projects/api/v3/calendars.json', {
    calendarType: 'google',
  });
  const { calendars } = body as { calendars: { id: number | string; name: string }[] };
  const holidays = String(calendars.find(({ name }) => name === 'Holidays')?.id);
  expect(holidays).toContain('#');
  const [event] = (await events(encodeURIComponent(holidays))).events;
  expect(event).toMatchObject({
    calendar: { id: holidays },
    allDay: true,
    start: { date: day(1) },
    end: { date: day(2) },
  });
});

it('across a clock change keep their instants, and those planned abroad their own clock', async () => {
  await scene.test.control.addCase(ACME, 'clock change');
  const { world } = scene.test;
  const change = world.installations[0]?.events.find(
    ({ title }) => title === 'Move to the new server',
  );
  const date = change ? localDay(change.end, change.timeZone) : '';
  const calendar = await calendarOf('google');
  const { body } = await scene.nora.get(`/projects/api/v3/calendars/${calendar}/events.json`, {
    startedAfterDate: date,
    endedBeforeDate: date,
  });
  const { events: found } = body as {
    events: { summary: string; start: { dateTime: string }; end: { dateTime: string } }[];
  };
  const move = found.find(({ summary }) => summary === 'Move to the new server');
  const offset = (text = '') => text.slice(19);
  expect(offset(move?.start.dateTime)).not.toBe(offset(move?.end.dateTime));
  expect(Date.parse(move?.end.dateTime ?? '') - Date.parse(move?.start.dateTime ?? '')).toBe(
    2 * 3_600_000,
  );
  expect(
    found.find(({ summary }) => summary === 'Report to the Tokyo studio')?.start.dateTime,
  ).toBe(`${date}T19:00:00+09:00`);
});
