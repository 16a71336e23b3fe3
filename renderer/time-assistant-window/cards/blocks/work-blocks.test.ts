import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { makeDay } from '@dev/profile/activity/made-day';
import { expect, it } from 'vitest';
import { blockApps, dominantApp, withWindows } from './block-apps';
import { blockPrompt } from './block-prompt';
import { appRowCount, windowLineCounts } from './block-rows';
import { previewMerge } from './merge-preview';
import { findSplitPoint, isSplittable, splitRequest } from './split-point';

const [block] = makeDay('2027-01-05', 'a', { sessions: 8, blocks: 1 }).workBlocks as [WorkBlock];

const at = (hour: number, minute: number, second = 0): number =>
  new Date(2027, 0, 5, hour, minute, second).getTime();

/** Of the app and window, for some minutes. */
function session(appId: string, windowTitle: string, start: number, minutes: number) {
  const duration = minutes * 60_000;
  const times = { startTime: start, endTime: start + duration, duration };
  return { id: `${start}`, appId, windowTitle, urlBucket: null, ...times } as ActivitySession;
}

it.each([
  ['the nearest quarter of an hour', [9, 17], [], [9, 15]],
  ['a change of window that is nearer', [9, 20], [[9, 21]], [9, 21]],
  ['a change of window that the quarter stands for', [9, 15], [[9, 16]], [9, 16]],
  ['no change of window a bit farther off', [9, 15], [[9, 17]], [9, 15]],
  ['nothing that the pointer is too far from', [9, 22], [], null],
  ['nothing in the first five minutes', [9, 3], [[9, 4]], null],
  ['nothing in the last five minutes', [9, 29], [[9, 27]], null],
] as const)('cuts a block at %s', (_place, [hour, minute], changes, expected) => {
  const half = { startTime: at(9, 0), duration: 30 * 60_000 };
  const sessions = changes.map(([h, m]) => session('a', 'b', at(h, m), 60));
  const point = findSplitPoint(half, sessions, at(hour, minute));
  expect(point).toBe(expected && at(expected[0], expected[1]));
});

it('splits blocks of ten minutes and more into halves without a gap', () => {
  expect([599_999, 600_000].map((duration) => isSplittable({ startTime: 0, duration }))).toEqual([
    false,
    true,
  ]);
  expect(splitRequest({ id: 'b', startTime: 100, duration: 50 }, 120, 'Work')).toEqual({
    blockId: 'b',
    splitTimestampMs: 120,
    firstStart: 100,
    firstEnd: 120,
    firstDurationMs: 20,
    secondStart: 120,
    secondEnd: 150,
    secondDurationMs: 30,
    blockLabel: 'Work',
  });
});

const entry = (appName: string, minutes: number) => ({
  appName,
  appId: appName.toLowerCase(),
  duration: minutes * 60_000,
  durationLabel: '',
});

it('takes the app that the title names behind a dash for the main one', () => {
  const apps = blockApps({ appBreakdown: [entry('Brush', 9), entry('Easel', 3)] }, {});
  expect(
    ['Checkout — easel', 'Checkout – Easel', 'Checkout —', 'A — b — Easel'].map(
      (title) => dominantApp(apps, title)?.appName,
    ),
  ).toEqual(['Easel', 'Brush', 'Brush', 'Brush']);
  expect(dominantApp([], 'Checkout')).toBeUndefined();
});

it('asks for a summary with each app, its windows and its call', () => {
  const call = { type: 'meeting', appId: 'zoom', startTime: at(9, 0), endTime: at(9, 30) };
  const work = {
    ...block,
    startTime: at(9, 0),
    duration: 30 * 60_000,
    appBreakdown: [
      entry('Easel', 20),
      { ...entry('Zoom', 10), inferredDuration: 1_800_000, backgroundType: 'meeting' },
      entry('Terminal', 0.4),
    ],
    backgroundSpans: [call],
  } as WorkBlock;
  const sessions = [
    session('easel', 'a.ts', at(9, 0), 5),
    session('easel', 'b.ts', at(9, 5), 8),
    session('zoom', 'Weekly', at(9, 13), 10),
    session('easel', 'a.ts', at(9, 23), 7),
  ];
  const prompt = blockPrompt(work, 'Checkout', withWindows(blockApps(work, {}), sessions));
  expect(prompt.split('\n---\n\n')[1]).toBe(
    [
      'Work block: Checkout',
      'Time: 09:00 – 09:30 (30m)',
      '',
      '## Easel — 20m',
      '09:00 – 09:30',
      '- a.ts (12m)',
      '- b.ts (8m)',
      '',
      '## Zoom — 10m',
      '09:13 – 09:23',
      'On call: 09:00 – 09:30 (30m)',
      '- Weekly (10m)',
      '',
      '## Terminal — 1m',
    ].join('\n'),
  );
});

it('gives every app a row before any gets all of its windows', () => {
  const rows = (height: number, spans = 0) =>
    appRowCount({ backgroundSpans: Array<never>(spans) }, height);
  expect([63, 64, 100, 119, 120, 200].map((height) => rows(height))).toEqual([0, 1, 2, 3, 1, 2]);
  expect(rows(119, 2)).toBe(1);

  const app = (windows: number) => ({ subItems: Array(windows) });
  expect(windowLineCounts([app(9), app(1), app(9)], 250)).toEqual([3, 1, 3]);
  expect(windowLineCounts([app(2)], 400)).toEqual([2]);
  expect(windowLineCounts([app(9)], 60)).toEqual([0]);
});

const blocks = ['A', 'B', 'C', 'D', 'E'].map((id, hour) => ({
  ...block,
  id,
  startTime: at(9 + hour, 0),
  endTime: at(10 + hour, 0),
}));

function suggestion(workBlockIds: string[], changes: Partial<SuggestedLog> = {}) {
  const held = blocks.filter(({ id }) => workBlockIds.includes(id));
  const times = { startTime: held[0]?.startTime, endTime: held.at(-1)?.endTime };
  return { workBlockIds, status: 'pending', ...times, ...changes } as SuggestedLog;
}

it.each([
  ['nothing logged', 'ABCDE', 'A', '', false, ''],
  [
    'runs on both sides',
    'ABCDE',
    'C',
    'logged',
    true,
    '09:00–11:00 and 12:00–14:00 are merged separately',
  ],
  ['a run on one side', 'ABC', 'A', 'logged', true, '10:00–12:00 is merged'],
  ['single blocks on both sides', 'ABC', 'B', 'logged', true, ''],
] as const)('plans a merge with %s', (_case, chosen, held, status, hasLoggedTime, planText) => {
  const suggestions = [suggestion([held], status ? { status } : {})];
  const preview = previewMerge(
    blocks.filter(({ id }) => chosen.includes(id)).reverse(),
    suggestions,
  );
  expect(preview).toMatchObject({ startTime: at(9, 0), hasLoggedTime, planText });
});

it('finds logged time that belongs to none of the blocks, and different projects', () => {
  const [first, second] = blocks as [WorkBlock, WorkBlock];
  const elsewhere = { startTime: at(9, 30), endTime: at(9, 40), timeLogId: 7 };
  expect(previewMerge([first, second], [suggestion([], elsewhere)]).hasLoggedTime).toBe(true);
  const projects = (...ids: (number | string | null)[]) =>
    previewMerge(
      [first, second],
      ids.map((projectId) => suggestion(['A'], { projectId })),
    ).hasSeveralProjects;
  expect([projects(1, 2), projects(1, '1'), projects(1, null)]).toEqual([true, false, false]);
});
