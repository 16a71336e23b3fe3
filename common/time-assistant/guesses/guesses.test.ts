import { expect, it } from 'vitest';
import type { ActivitySession } from '../records/activity';
import type { GuessMemoryEntry, ProjectGuess, TabVisit } from '../records/guesses';
import { guessFromCalendar } from './calendar-guess';
import { chooseGuess } from './choose-guess';
import { summariseSources } from './guess-sources';
import { blockFeatures, guessFromHistory, memoryEntryFor } from './history-guess';
import { buildVisitSegments, guessFromTabVisits } from './tab-guess';
import { branchTaskIdsIn, guessFromTaskReferences, taskLinksIn } from './task-references';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = new Date(2026, 2, 5, 12).getTime();
const HOST = 'acme.lumivane.example';

function session(windowTitle: string, minutes: number, given = {}): ActivitySession {
  const duration = minutes * MINUTE;
  const span = { startTime: NOW, endTime: NOW + duration, duration };
  const app = { appName: 'Firefox', appId: 'firefox', urlBucket: null };
  return { ...span, ...app, windowTitle, ...given } as ActivitySession;
}

const visit = (ts: number, page: Partial<TabVisit> = {}): TabVisit => ({
  ts,
  accountUuid: 'ada',
  host: HOST,
  taskId: null,
  projectId: null,
  ...page,
});

it.each([
  ['5 of 30 minutes', 30, 5, 'task page open 5m'],
  ['2 of 10 minutes', 10, 2, undefined],
  ['4 of 60 minutes', 60, 4, undefined],
])('guesses from a task page that was in front for %s', (_, length, minutes, reason) => {
  const ask = (given: object = {}) =>
    guessFromTabVisits({
      suggestion: { startTime: NOW, endTime: NOW + length * MINUTE },
      sessions: [session('Plan', length, { appName: 'Lumivane Desktop' })],
      visits: [
        visit(NOW, { taskId: '12', projectId: '7', title: 'Plan' }),
        { ts: NOW + minutes * MINUTE },
      ],
      accountUuid: 'ada',
      accountHosts: [HOST.toUpperCase()],
      now: NOW + DAY,
      ...given,
    });
  expect(ask()?.reason).toBe(reason);
  if (reason) expect(ask()).toMatchObject({ taskId: '12', projectId: '7', pageTitle: 'Plan' });
  expect(ask({ accountUuid: 'bob' })).toBeNull();
  expect(ask({ accountHosts: ['other.example'] })).toBeNull();
  expect(ask({ sessions: [session('Plan', length)] })).toBeNull();
});

it('counts a page that stays open for four hours at most', () => {
  const [segment, ...others] = buildVisitSegments([visit(NOW, { taskId: '1' })], NOW + 6 * HOUR);
  expect([segment?.endTime, others.length]).toEqual([NOW + 4 * HOUR, 0]);
});

it('finds tasks in window titles', () => {
  const title = `Look (${HOST}/app/projects/7/tasks/12) or https://other.example/tasks/13`;
  expect(taskLinksIn(title, new Set([HOST]))).toEqual([{ taskId: '12', projectId: '7' }]);
  const branches =
    'feature/1234-login Fix/1235_x my-task/1 feature/12 fix/1234567890 prefix/777 docs/999';
  expect(branchTaskIdsIn(branches)).toEqual(['1234', '1235', '999']);
});

it.each([
  ['2.5', 3, undefined],
  ['2.5', 4, '101'],
  ['no', 0.9, undefined],
])('needs a clear lead over %s minutes for another task', (other, minutes, taskId) => {
  const links = [session(`${HOST}/tasks/101`, minutes)];
  if (other !== 'no') links.push(session(`${HOST}/tasks/102`, Number(other)));
  const guesses = guessFromTaskReferences({ sessions: links, accountHosts: [HOST] });
  expect(guesses[0]?.taskId).toBe(taskId);
});

it('tells a link from a branch', () => {
  const sessions = [session(`${HOST}/tasks/101`, 2), session('api — fix/2002-x', 3)];
  const guesses = guessFromTaskReferences({ sessions, accountHosts: [HOST] });
  expect(guesses.map(({ source, reason }) => [source, reason])).toEqual([
    ['link', 'in a window title, 2m'],
    ['branch', 'branch names task 2002'],
  ]);
});

it('keeps the heaviest features of a piece of work', () => {
  const sessions = [
    ...Array.from({ length: 9 }, (_, index) => session(`Page ${'x'.repeat(index + 1)}`, index + 1)),
    session('Ticket 12', 20, { urlBucket: 'Tickets.example' }),
    session('Ticket 345', 35),
    session('No', 0),
  ];
  const features = blockFeatures(sessions);
  expect(features.map(({ key }) => key.split(':')[0]).join()).toBe(
    'title,title,title,title,title,title,domain,app',
  );
  expect(features[0]).toEqual({ key: 'title:firefox:ticket #', weight: 0.55, label: 'Ticket 12' });
  expect(blockFeatures([])).toEqual([]);
});

function remembered(suggestionId: string, given: Partial<GuessMemoryEntry> = {}): GuessMemoryEntry {
  const sessions = [session('Plan the launch', 30)];
  const target = { projectId: 7, projectName: 'Launch' };
  const entry = memoryEntryFor({ accountUuid: 'ada', suggestionId, sessions, target, at: NOW });
  if (!entry) throw new Error('Nothing to remember');
  return { ...entry, ...given };
}

it('guesses from earlier work that looks alike, less the older it is', () => {
  const ask = (memory: GuessMemoryEntry[]) =>
    guessFromHistory({
      features: blockFeatures([session('Plan the launch', 10)]),
      memory,
      accountUuid: 'ada',
      excludeSuggestionId: 'own',
      now: NOW,
    });
  const today = ask([remembered('a')]);
  expect(today).toMatchObject({ projectId: '7', reason: 'like “Plan the launch” before' });
  const old = ask([remembered('a', { at: NOW - 60 * DAY })]);
  expect(old?.score).toBeCloseTo((today?.score ?? 0) / 2);
  expect(ask([remembered('a', { at: NOW - 180 * DAY })])).toBeNull();
  expect(ask([remembered('own'), remembered('b', { accountUuid: 'bob' })])).toBeNull();
  const rival = remembered('c', { projectId: '8' });
  expect(ask([remembered('a'), rival])).toBeNull();
  expect(
    ask([remembered('a'), remembered('b', { projectName: 'New name', at: NOW + 1 }), rival]),
  ).toMatchObject({
    projectId: '7',
    projectName: 'New name',
  });
});

it('guesses from the calendar entry that takes up half of the time', () => {
  const suggestion = { startTime: NOW, endTime: NOW + HOUR };
  const entry = {
    startTime: NOW + HOUR / 2,
    endTime: NOW + 2 * HOUR,
    projectId: 7,
    title: 'Review',
  };
  const ask = (given: object) =>
    guessFromCalendar({ suggestion, calendarEvents: [{ ...entry, ...given }] });
  expect(ask({})).toMatchObject({ projectId: '7', taskId: null, reason: 'during “Review”' });
  const unfit = [
    { startTime: NOW + HOUR / 2 + 1 },
    { inAllDayStrip: true },
    { status: 'discarded' },
    { timelog: { id: 1 } },
    { projectId: null },
  ];
  expect(unfit.map(ask)).toEqual(unfit.map(() => null));
});

it('chooses by source among the guesses that name a project', () => {
  const guess = (source: ProjectGuess['source'], given = {}): ProjectGuess => ({
    source,
    projectId: '7',
    taskId: null,
    reason: '',
    ...given,
  });
  const branch = guess('branch', { projectId: null });
  const history = guess('history');
  const labelOf = (...guesses: ProjectGuess[]) => chooseGuess(guesses)?.confidenceLabel;
  expect(labelOf(history, branch)).toBe('Guess');
  expect(labelOf(history, guess('rule', { ruleName: 'Design' }))).toBe('Your rule: Design');
  expect(labelOf(guess('calendar'), guess('tab', { taskId: '1' }))).toBe('Matched task link');
  expect(labelOf(branch)).toBeUndefined();
});

it('sums up where the time went', () => {
  const sessions = [
    ...Array.from({ length: 9 }, (_, index) => session(`Page ${index}`, 1)),
    session('Plan', 3),
    session('Plan', 2, { urlBucket: 'plan.example' }),
  ];
  const { items, more } = summariseSources(sessions, ['Plan'], ['Page 0']);
  expect(items[0]).toEqual({
    appName: 'Firefox',
    windowTitle: 'Plan',
    urlBucket: 'plan.example',
    ms: 5 * MINUTE,
    matched: true,
    ruleMatched: false,
  });
  expect([items.length, more, items[1]?.ruleMatched]).toEqual([8, 2, true]);
});
