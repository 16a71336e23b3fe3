import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { RawEvent, RawEventType } from '@common/time-assistant/records/capture';
import { tsToLocalDateStr } from '@common/time/local-day';
import { describe, expect, it } from 'vitest';

import { SessionEngine } from './session-engine';

const DAY = '2026-03-10';
const at = (clock: string): number => new Date(`${DAY}T${clock}`).getTime();

type Told = readonly [clock: string, type: RawEventType, app?: string, title?: string];

/** Events of a day; a time past midnight is given as a date. */
const told = (...events: Told[]): RawEvent[] =>
  events.map(([clock, eventType, appName = '', windowTitle = ''], index) => {
    const ts = clock.includes('T') ? new Date(clock).getTime() : at(clock);
    return {
      id: `e${index}`,
      ts,
      eventType,
      appName,
      appId: appName.toLowerCase(),
      windowTitle,
      url: null,
      pid: null,
      processPath: null,
      accountUuid: 'account-1',
      date: tsToLocalDateStr(ts),
    };
  });

const build = (...events: Told[]): ActivitySession[] =>
  new SessionEngine().buildSessions(told(...events), DAY);

const clockOf = (time: number): string => new Date(time).toTimeString().slice(0, 8);
const spans = (sessions: ActivitySession[]): string[] =>
  sessions.map(({ appName, startTime, endTime }) =>
    [appName, clockOf(startTime), clockOf(endTime)].join(' '),
  );

describe('what lasts how long', () => {
  it.each<{ name: string; events: Told[]; expected: string[] }>([
    { name: 'nothing was recorded', events: [], expected: [] },
    {
      name: 'heartbeats carry a window on',
      events: [
        ['09:00:00', 'app_change', 'Code'],
        ['09:01:30', 'heartbeat', 'Code'],
        ['09:03:00', 'heartbeat', 'Code'],
      ],
      expected: ['Code 09:00:00 09:03:00'],
    },
    {
      name: 'a long silence ends it at its last sign, and a heartbeat alone begins nothing',
      events: [
        ['09:00:00', 'app_change', 'Code'],
        ['09:01:00', 'heartbeat', 'Code'],
        ['09:03:01', 'heartbeat', 'Code'],
        ['09:03:31', 'heartbeat', 'Code'],
      ],
      expected: ['Code 09:00:00 09:01:00'],
    },
    {
      name: 'of a window that was followed by silence nobody knows how long it stayed',
      events: [
        ['09:00:00', 'app_change', 'Code'],
        ['09:10:00', 'app_change', 'Slack'],
        ['09:10:30', 'heartbeat', 'Slack'],
      ],
      expected: ['Slack 09:10:00 09:10:30'],
    },
    {
      name: 'idle time ends it, and the way back begins anew',
      events: [
        ['09:00:00', 'app_change', 'Code'],
        ['09:01:30', 'idle_start', 'Code'],
        ['09:20:00', 'idle_end', 'Code'],
        ['09:20:30', 'heartbeat', 'Code'],
      ],
      expected: ['Code 09:00:00 09:01:30', 'Code 09:20:00 09:20:30'],
    },
    {
      name: 'three seconds count, less does not',
      events: [
        ['09:00:00', 'app_change', 'Code'],
        ['09:00:03', 'app_change', 'Slack'],
        ['09:00:05.900', 'app_change', 'Mail'],
        ['09:00:06', 'lock'],
      ],
      expected: ['Code 09:00:00 09:00:03'],
    },
  ])('$name', ({ events, expected }) => {
    expect(spans(build(...events))).toEqual(expected);
  });
});

describe('a short look at another window', () => {
  const glance = (back: string, chatSeconds: number): Told[] => [
    ['09:00:00', 'app_change', 'Code', 'a.ts'],
    ['09:01:00', 'app_change', 'Slack', 'team'],
    [`09:01:${chatSeconds}`, 'app_change', 'Code', back],
    ['09:02:30', 'heartbeat', 'Code', back],
  ];

  it('stays part of the work around it', () => {
    const [session, ...others] = build(...glance('a.ts', 20));
    expect(others).toEqual([]);
    expect(session).toMatchObject({ id: 'sess-e0', duration: 150_000, windowTitle: 'a.ts' });
    expect(session?.rawEventIds).toEqual(['e0', 'e1', 'e2', 'e3']);
  });

  it.each([
    { name: 'when it was longer', events: glance('a.ts', 30) },
    { name: 'when the work went on elsewhere', events: glance('b.ts', 20) },
  ])('is a session of its own $name', ({ events }) => {
    expect(build(...events).map(({ appName }) => appName)).toEqual(['Code', 'Slack', 'Code']);
  });
});

it('finds the time in a window whose title never stands still', () => {
  const frames = Array.from({ length: 9 }, (_, second): Told => {
    return [`09:00:0${second}`, 'title_change', 'Terminal', `${'✳⠂⠐'[second % 3]} Build`];
  });
  const [session, ...others] = build(...frames, ['09:00:09', 'app_change', 'Code']);
  expect(others).toEqual([]);
  expect(session).toMatchObject({ duration: 9000, windowTitle: 'Build' });
  expect(session?.rawEventIds).toHaveLength(9);
});

it('cuts at midnight and tells that the pieces belong together', () => {
  const events = told(
    [`${DAY}T23:59:00`, 'app_change', 'Code'],
    ['2026-03-11T00:00:30', 'heartbeat', 'Code'],
  );
  const engine = new SessionEngine();
  const [before] = engine.buildSessions(events, DAY);
  const [after] = engine.buildSessions(events, '2026-03-11');
  expect(before).toMatchObject({ id: `sess-e0-${DAY}`, duration: 60_000, crossesMidnight: true });
  expect(after).toMatchObject({ id: 'sess-e0-2026-03-11', duration: 30_000, date: '2026-03-11' });
  expect([before?.continuityId, after?.continuityId]).toEqual(['cont-sess-e0', 'cont-sess-e0']);
});

it('marks what a session is worth and where it belongs', () => {
  const sessions = build(
    ['09:00:00', 'app_change', 'Code', '(2) Main • '],
    ['09:02:00', 'heartbeat', 'Code'],
    ['09:04:00', 'heartbeat', 'Code'],
    ['09:06:00', 'title_change', 'Code', 'Main'],
    ['09:06:05', 'lock'],
  );
  expect(sessions).toMatchObject([
    { windowTitle: 'Main', contextKey: 'code::(2) main • ', significance: 0.9, isTentative: false },
    {
      windowTitle: 'Main',
      contextKey: 'code::main',
      significance: expect.closeTo(0.3),
      isTentative: true,
    },
  ]);
});
