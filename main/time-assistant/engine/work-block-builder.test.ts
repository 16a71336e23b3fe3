import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { describe, expect, it } from 'vitest';

import { atOnce } from './steps';
import { WorkBlockBuilder, type BlockOptions } from './work-block-builder';

const DAY = '2026-03-10';
const NINE = new Date(`${DAY}T09:00`).getTime();
const minute = (count: number): number => NINE + count * 60_000;

interface Told {
  app: string;
  /** In minutes after nine. */
  from: number;
  to: number;
  title?: string;
  site?: string;
  isTentative?: boolean;
}

const sessionsOf = (told: readonly Told[]): ActivitySession[] =>
  told.map(({ app, from, to, title = '', site = null, isTentative = false }, index) => ({
    id: `s${index}`,
    startTime: minute(from),
    endTime: minute(to),
    duration: Math.round((to - from) * 60_000),
    appName: app,
    appId: app,
    windowTitle: title,
    urlBucket: site,
    pid: null,
    date: DAY,
    accountUuid: 'account-1',
    rawEventIds: [`e${index}`],
    contextKey: app,
    isTentative,
    significance: 0.5,
    splitFromId: null,
    continuityId: null,
    crossesMidnight: false,
  }));

const build = (told: readonly Told[], options?: BlockOptions): WorkBlock[] =>
  new WorkBlockBuilder().buildWorkBlocks(sessionsOf(told), DAY, options);

/** "0-20" for a block from nine to twenty past. */
const spans = (blocks: readonly WorkBlock[]): string[] =>
  blocks.map(({ startTime, endTime }) =>
    [startTime, endTime].map((time) => (time - NINE) / 60_000).join('-'),
  );

/** One app in several sessions without a pause. */
const stretch = (app: string, from: number, to: number, sessions: number): Told[] => {
  const each = (to - from) / sessions;
  return Array.from({ length: sessions }, (_, index) => ({
    app,
    from: from + index * each,
    to: from + (index + 1) * each,
  }));
};

describe('what belongs together', () => {
  it.each<{ name: string; told: Told[]; expected: string[] }>([
    { name: 'no activity', told: [], expected: [] },
    {
      name: 'titles that begin alike, four minutes apart',
      told: [
        { app: 'code', from: 0, to: 10, title: 'Quarterly report for Lindqvist, draft' },
        { app: 'webstorm', from: 14, to: 24, title: 'Quarterly report for Lindqvist, final' },
      ],
      expected: ['0-24'],
    },
    {
      name: 'the same six minutes apart: two pieces of work',
      told: [
        { app: 'code', from: 0, to: 10, title: 'Quarterly report for Lindqvist, draft' },
        { app: 'webstorm', from: 16, to: 26, title: 'Quarterly report for Lindqvist, final' },
      ],
      expected: ['0-10', '16-26'],
    },
    {
      name: 'a chat eight minutes after the meeting',
      told: [
        { app: 'zoom', from: 0, to: 20 },
        { app: 'slack', from: 28, to: 34 },
      ],
      expected: ['0-34'],
    },
    {
      name: 'a crumb goes to the nearer neighbour',
      told: [
        { app: 'code', from: 0, to: 20 },
        { app: 'notes', from: 23, to: 24.5 },
        { app: 'figma', from: 25.5, to: 45 },
      ],
      expected: ['0-20', '23-45'],
    },
    {
      name: 'a crumb six minutes from everything stays alone',
      told: [
        { app: 'code', from: 0, to: 20 },
        { app: 'notes', from: 26, to: 27 },
        { app: 'figma', from: 33, to: 45 },
      ],
      expected: ['0-20', '26-27', '33-45'],
    },
    {
      name: 'another kind of work that lasts is cut off',
      told: [...stretch('code', 0, 20, 2), ...stretch('figma', 20, 32, 2)],
      expected: ['0-20', '20-32'],
    },
    {
      name: 'the cut is where the work changed, also long after it',
      told: [...stretch('excel', 0, 45, 5), ...stretch('code', 45, 180, 9)],
      expected: ['0-45', '45-180'],
    },
    {
      name: 'four minutes of it are not',
      told: [...stretch('code', 0, 20, 2), ...stretch('figma', 20, 24, 2)],
      expected: ['0-24'],
    },
    {
      name: 'editions of one app are one app',
      told: [...stretch('code', 0, 20, 2), ...stretch('code-insiders', 20, 40, 2)],
      expected: ['0-40'],
    },
    {
      name: 'another app of the same kind takes over',
      told: [...stretch('code', 0, 20, 2), ...stretch('webstorm', 20, 40, 2)],
      expected: ['0-20', '20-40'],
    },
    {
      name: 'a long silence ends a block, even of one app',
      told: [
        { app: 'code', from: 0, to: 20 },
        { app: 'code', from: 35.1, to: 50 },
      ],
      expected: ['0-20', '35.1-50'],
    },
  ])('$name', ({ told, expected }) => {
    expect(spans(build(told))).toEqual(expected);
  });

  it('ends a long group once its main app has been left, at the last look at it', () => {
    const told = [
      ...stretch('code', 0, 24, 8),
      ...stretch('figma', 24, 37, 4),
      { app: 'figma', from: 37, to: 50 },
    ];
    expect(spans(build(told))).toEqual(['0-24', '24-50']);
  });
});

describe('what the person decided', () => {
  const hour = stretch('code', 0, 60, 6);

  it('keeps a cut between two sessions, and cuts one that is under way', () => {
    expect(spans(build(hour, { manualBoundaries: [minute(20)] }))).toEqual(['0-20', '20-60']);

    const { workBlocks, sessions } = atOnce(
      new WorkBlockBuilder().buildInSteps(sessionsOf(hour), DAY, {
        manualBoundaries: [minute(25)],
      }),
    );
    expect(spans(workBlocks)).toEqual(['0-25', '25-60']);
    const [before, after] = workBlocks;
    const piece = `s2-after-${minute(25)}`;
    expect(before?.rawEventIds).toEqual(['e0', 'e1', 'e2']);
    expect(after).toMatchObject({
      id: `wb-${DAY}-${piece}`,
      sessionIds: [piece, 's3', 's4', 's5'],
      rawEventIds: ['e3', 'e4', 'e5'],
    });
    const ids = sessions.map(({ id }) => id);
    expect(ids).toEqual(['s0', 's1', 's2', piece, 's3', 's4', 's5']);
    expect(sessions.reduce((sum, { duration }) => sum + duration, 0)).toBe(3_600_000);
  });

  it('joins across any silence and any apps, but not across a cut', () => {
    const told = [
      { app: 'code', from: 0, to: 20 },
      { app: 'figma', from: 60, to: 80 },
      { app: 'figma', from: 81, to: 90 },
    ];
    const forceMergeRanges = [{ startTime: minute(0.05), endTime: minute(80) }];
    expect(spans(build(told, { forceMergeRanges }))).toEqual(['0-80', '81-90']);
    const manualBoundaries = [minute(60)];
    expect(spans(build(told, { forceMergeRanges, manualBoundaries }))).toEqual([
      '0-20',
      '60-80',
      '81-90',
    ]);
  });

  it('lets what was logged end a block only where the rest is other work', () => {
    expect(spans(build(hour, { logBoundaries: [minute(20)] }))).toEqual(['0-60']);
    expect(spans(build(hour, { logBoundaries: [minute(4)] }))).toEqual(['0-4', '4-60']);
  });
});

describe('what a block says about itself', () => {
  it.each<{ name: string; told: Told[]; score: number; confidence: string }>([
    {
      name: 'a long stretch of one app',
      told: [{ app: 'code', from: 0, to: 40 }],
      score: 0.8,
      confidence: 'high',
    },
    {
      name: 'a short mixture',
      told: [
        { app: 'code', from: 0, to: 0.5 },
        { app: 'slack', from: 0.5, to: 1 },
        { app: 'figma', from: 1, to: 1.5 },
      ],
      score: 0.3,
      confidence: 'low',
    },
    {
      name: 'a project among three apps, one of them hardly seen',
      told: [
        { app: 'code', from: 0, to: 18, title: 'a.ts - webshop - Visual Studio Code' },
        { app: 'slack', from: 18, to: 19.6 },
        { app: 'figma', from: 19.6, to: 20, isTentative: true },
      ],
      score: 0.7 - 0.2 / 3,
      confidence: 'medium',
    },
  ])('is sure of $name: $confidence', ({ told, score, confidence }) => {
    const [block] = build(told);
    expect(block?.confidenceScore).toBeCloseTo(score);
    expect(block?.confidence).toBe(confidence);
  });

  it('is about its work more than about its browsing, and names what broke in', () => {
    const [block] = build([
      { app: 'code', from: 0, to: 10, title: 'WEB-7 - webshop - Visual Studio Code' },
      { app: 'google-chrome', from: 10, to: 14.5 },
      { app: 'slack', from: 14.5, to: 15 },
    ]);
    expect(block).toMatchObject({ id: `wb-${DAY}-e0`, category: 'coding', duration: 900_000 });
    expect(block?.appBreakdown.map(({ appId, durationLabel }) => [appId, durationLabel])).toEqual([
      ['code', '10m'],
      ['google-chrome', '5m'],
      ['slack', '1m'],
    ]);
    expect(block?.evidenceSummary).toBe(
      'Ticket: WEB-7 | Project: webshop | 3 sessions across 3 apps | 1 interruption (1m)',
    );
  });

  it('sees the meeting that runs behind other windows, in an app or on a site', () => {
    const behind = (meeting: Partial<Told> & { app: string }): Told[] => [
      { from: 0, to: 6, ...meeting },
      { app: 'notion', from: 6, to: 8 },
      { from: 8, to: 13, ...meeting },
      { app: 'notion', from: 13, to: 14 },
      { from: 14, to: 16, ...meeting },
    ];
    const [inApp] = build(behind({ app: 'zoom' }));
    expect(inApp?.meetingSpan).toMatchObject({ appId: 'zoom', duration: 960_000, sessionCount: 3 });
    const [onSite] = build(behind({ app: 'google-chrome', site: 'meet.google.com' }));
    expect(onSite?.meetingSpan).toMatchObject({ appName: 'meet.google.com', activeTime: 780_000 });
    const inBrowser = onSite?.appBreakdown.find(({ appId }) => appId === 'google-chrome');
    expect(inBrowser).toMatchObject({ backgroundType: 'meeting', inferredLabel: '16m' });
  });
});
