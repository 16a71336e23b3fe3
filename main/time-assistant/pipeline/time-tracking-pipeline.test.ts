import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { RawEvent } from '@common/time-assistant/records/capture';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { overlapMs } from '@common/time-assistant/recorded-time';
import * as people from '@dev/profile/activity/people';
import { RecordedDay, shown, type ShownWindow } from '@dev/profile/activity/recorded-day';
import { DataManager } from '@main/data/data-manager';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { TimeTrackingPipeline } from './time-tracking-pipeline';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

const DAY = '2026-03-10';
const ACCOUNT = 'account-1';
const at = (clock: string): number => new Date(`${DAY}T${clock}`).getTime();

let folder: string;
let data: DataManager;
let pipeline: TimeTrackingPipeline;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pipeline-'));
  data = new DataManager(folder);
  await data.open();
  pipeline = new TimeTrackingPipeline(data);
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  await data.quiesce();
  await rm(folder, { recursive: true, force: true });
});

const editor = shown('Code', 'invoice.ts - billing - Visual Studio Code');
const figma = shown('Figma', 'Landing page – Figma');
const sheet = shown('Microsoft Excel', 'Budget.xlsx - Excel');

/** Half an hour in one app, which never shows one title for so long. */
const halfHour = (day: RecordedDay, { app, title }: ShownWindow): RecordedDay =>
  day
    .use(shown(app, title), 12)
    .use(shown(app, `New ${title}`), 8)
    .use(shown(app, title), 10);

async function record(...events: RawEvent[]): Promise<void> {
  await data.addRawEvents(events);
}

const look = (): Promise<DayTimeline> => pipeline.getDayTimeline(DAY, ACCOUNT);

const clockOf = (time: number): string => new Date(time).toTimeString().slice(0, 5);
const told = ({ startTime, endTime, status, projectId }: SuggestedLog): string =>
  [`${clockOf(startTime)}-${clockOf(endTime)}`, status, projectId].filter(Boolean).join(' ');
const tell = ({ suggestedLogs }: DayTimeline): string[] => suggestedLogs.map(told);

async function suggestionAt(clock: string): Promise<SuggestedLog> {
  const { suggestedLogs } = await look();
  const time = at(clock);
  const found = suggestedLogs.find(({ startTime, endTime }) => startTime <= time && time < endTime);
  if (!found) throw new Error(`Nothing is suggested at ${clock}`);
  return found;
}

const choose = async (clock: string, projectId: string): Promise<void> => {
  const { id } = await suggestionAt(clock);
  await pipeline.updateSuggestion(id, DAY, ACCOUNT, { projectId });
};

describe('a day as somebody had it', () => {
  it.each(Object.entries(people))('finds all the work of the %s', async (_name, story) => {
    const { events } = story(new RecordedDay(DAY));
    await record(...events);
    for (const date of new Set(events.map((event) => event.date))) {
      const { suggestedLogs, totalTrackedMs } = await pipeline.getDayTimeline(date, ACCOUNT);
      const used = suggestedLogs.flatMap(({ appBreakdown }) => appBreakdown);
      const found = used.reduce((sum, { duration }) => sum + duration, 0);
      expect(found / totalTrackedMs).toBeGreaterThan(0.8);
      for (const [index, suggestion] of suggestedLogs.entries()) {
        expect(suggestion.description).not.toBe('');
        const next = suggestedLogs[index + 1];
        expect(next ? overlapMs(suggestion, next) : 0).toBe(0);
      }
    }
  });

  it('goes on over midnight, and stops while the lid is closed', async () => {
    await record(...people.nightShift(new RecordedDay('2026-03-09')).events);
    await record(...people.commuter(new RecordedDay('2026-03-12')).events);
    const spansOf = async (date: string): Promise<string[]> =>
      tell(await pipeline.getDayTimeline(date, ACCOUNT));
    expect((await spansOf('2026-03-09')).at(-1)).toMatch(/-23:59 pending$/);
    expect((await spansOf(DAY))[0]).toBe('00:00-00:46 pending');
    const commute = (await spansOf('2026-03-12')).join();
    expect(commute).toMatch(/^07:10-07:48 pending,08:15-.*-10:35 pending,13:45-.*-14:50 pending$/);
  });

  it.each([
    ['firefox', 'Tax rates — Mozilla Firefox', 'Tax rates'],
    ['Google-chrome', 'Tax rates - Google Chrome', 'Tax rates'],
    ['Microsoft Edge', 'Tax rates - Work - Microsoft\u200b Edge', 'Tax rates - Work'],
    ['Microsoft Outlook', 'RE: Offer - Outlook', 'RE: Offer'],
    ['Code', 'a.ts - shop - Visual Studio Code', 'a.ts - shop'],
    ['Code', '● a.ts - shop - Visual Studio Code', 'a.ts - shop'],
    ['Notepad', 'Tax rates - 2026', 'Tax rates - 2026'],
  ])('describes work in %s without the program’s name', async (app, title, expected) => {
    await record(...new RecordedDay(DAY).at('09:00').use(shown(app, title), 10).events);
    expect((await suggestionAt('09:05')).description).toBe(expected);
  });

  it('shows all but an event of a damaged file', async () => {
    const { events } = new RecordedDay(DAY).at('09:00').use(editor, 30).use(sheet, 30);
    const damaged = { id: 'damaged', ts: at('09:10'), appName: 7 as never };
    await record(...events, ...events.slice(0, 1).map((event) => ({ ...event, ...damaged })));
    expect(tell(await look())).toEqual(['09:00-10:00 pending']);
  });

  it('tells apart two windows that changed in the moment somebody came back', async () => {
    const { events } = new RecordedDay(DAY).at('09:00').use(sheet, 10).away(30).use(editor, 40);
    await record(...events.toReversed());
    expect((await suggestionAt('10:00')).appBreakdown[0]?.appName).toBe('Code');
  });
});

describe('decisions', () => {
  beforeEach(async () => {
    const day = new RecordedDay(DAY).at('09:00');
    await record(...[editor, figma, sheet].reduce(halfHour, day).events);
  });

  it('are there again after a restart', async () => {
    await choose('09:10', 'p1');
    const { id } = await suggestionAt('09:40');
    await pipeline.discardSuggestion(id, DAY, ACCOUNT);
    await pipeline.updateSuggestion((await suggestionAt('10:10')).id, DAY, ACCOUNT, {
      startTime: at('10:05'),
      endTime: at('10:20'),
      duration: 900_000,
    });
    const expected = ['09:00-09:30 accepted p1', '09:30-10:00 discarded', '10:05-10:20 pending'];
    expect(tell(await look())).toEqual(expected);
    await data.quiesce();
    data = new DataManager(folder);
    await data.open();
    pipeline = new TimeTrackingPipeline(data);
    expect(tell(await look())).toEqual(expected);
    expect(await suggestionAt('10:10')).toMatchObject({ originalStartTime: at('10:00') });
  });

  it('take a project away again', async () => {
    await choose('09:10', 'p1');
    const { id } = await suggestionAt('09:10');
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, { projectId: null });
    expect((await suggestionAt('09:10')).status).toBe('pending');
  });

  it('log, lose the time log on the service, and are ready again', async () => {
    await choose('09:10', 'p1');
    const { id } = await suggestionAt('09:10');
    await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 7, projectId: 1 });
    expect(await suggestionAt('09:10')).toMatchObject({
      status: 'logged',
      timeLogId: 7,
      loggedProject: { projectId: '1', taskId: null },
    });
    await pipeline.revertLoggedSuggestion(id, DAY, ACCOUNT);
    expect(told(await suggestionAt('09:10'))).toBe('09:00-09:30 accepted p1');
    expect(await pipeline.revertLoggedSuggestion('gone', DAY, ACCOUNT)).toBeNull();

    // The project was only chosen as it was logged, or on the service.
    for (const [clock, details] of [
      ['09:40', { timeLogId: 8, projectId: 'p2' }],
      ['10:10', { timeLogId: 9 }],
    ] as const) {
      const logged = await suggestionAt(clock);
      await pipeline.acceptSuggestion(logged.id, DAY, ACCOUNT, details);
      await pipeline.revertLoggedSuggestion(logged.id, DAY, ACCOUNT);
    }
    expect(tell(await look()).slice(1)).toEqual(['09:30-10:00 accepted p2', '10:00-10:30 pending']);
  });

  it('hide only what has no project, and show only what was hidden', async () => {
    await choose('09:10', 'p1');
    const ids = (await look()).suggestedLogs.map(({ id }) => id);
    const hidden = await pipeline.setSuggestionsHidden(ids, true, DAY, ACCOUNT);
    expect(hidden).toEqual(ids.slice(1));
    expect(await pipeline.setSuggestionsHidden(ids.slice(0, 2), false, DAY, ACCOUNT)).toEqual([
      ids[1],
    ]);
  });

  it('leave a restored meeting neither its project nor its task', async () => {
    await pipeline.updateCalendarEvent('e1', ACCOUNT, { projectId: 7, taskId: 8 });
    await pipeline.discardCalendarEvent('e1', ACCOUNT);
    await pipeline.restoreCalendarEvent('e1', ACCOUNT);
    expect(await pipeline.getCalendarEventStates(ACCOUNT)).toMatchObject([
      { status: 'pending', projectId: null, taskId: null },
    ]);
  });

  it('split a suggestion, its activity with it', async () => {
    const { id } = await suggestionAt('09:10');
    const { secondId } = await pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT);
    expect(tell(await look()).slice(0, 2)).toEqual(['09:00-09:20 pending', '09:20-09:30 pending']);
    expect(await suggestionAt('09:25')).toMatchObject({ id: secondId, splitFromId: id });
    await expect(pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT)).rejects.toThrow(
      'strictly between',
    );
  });

  it('split a block for good, and carry the project to both halves', async () => {
    await choose('09:10', 'p1');
    const [block] = (await look()).workBlocks;
    const split = await pipeline.splitWorkBlock(block?.id ?? '', at('09:12'), DAY, ACCOUNT);
    expect(tell(await look()).slice(0, 2)).toEqual([
      '09:00-09:12 accepted p1',
      '09:12-09:30 accepted p1',
    ]);
    expect(split.secondSuggestionId).toBe((await suggestionAt('09:20')).id);
    expect((await suggestionAt('09:20')).description).toContain('invoice.ts');
  });

  it('split a block without a loss, however short a half is', async () => {
    await choose('09:10', 'p1');
    const [block] = (await look()).workBlocks;
    await pipeline.splitWorkBlock(block?.id ?? '', at('09:28'), DAY, ACCOUNT);
    expect(tell(await look()).slice(0, 2)).toEqual([
      '09:00-09:28 accepted p1',
      '09:28-09:30 accepted p1',
    ]);
  });

  it('merge blocks, and take that back with all that was decided before', async () => {
    await choose('09:40', 'p2');
    const before = await look();
    const ids = before.workBlocks.map(({ id }) => id);
    const { primaryId } = await pipeline.mergeWorkBlocks(ids.slice(0, 2), DAY, ACCOUNT);
    expect(tell(await look())).toEqual(['09:00-10:00 accepted p2', '10:00-10:30 pending']);
    expect(await suggestionAt('09:10')).toMatchObject({ id: primaryId, mergedPartCount: 2 });

    await pipeline.unmergeSuggestion(primaryId ?? '', DAY, ACCOUNT);
    expect(tell(await look())).toEqual(tell(before));
    await expect(pipeline.unmergeSuggestion(primaryId ?? '', DAY, ACCOUNT)).rejects.toThrow(
      "This block can't be unmerged: it wasn't merged here",
    );
  });

  it('split what was merged', async () => {
    const [, { id: first = '' } = {}, { id: second = '' } = {}] = (await look()).workBlocks;
    const { primaryId } = await pipeline.mergeWorkBlocks([first, second], DAY, ACCOUNT);
    // Blocks hardly ever begin with a minute.
    const cut = at('09:45:20');
    await pipeline.splitSuggestion(primaryId ?? '', cut, DAY, ACCOUNT);
    expect(tell(await look()).slice(1)).toEqual(['09:30-09:45 pending', '09:45-10:30 pending']);
  });

  it('leave open whether time is billable until somebody says so', async () => {
    await pipeline.updateCalendarEvent('e1', ACCOUNT, { projectId: 7 });
    expect(await pipeline.getCalendarEventStates(ACCOUNT)).toMatchObject([{ billable: null }]);
    const [first, ...others] = (await look()).workBlocks.map(({ id }) => id);
    await pipeline.splitSuggestion(`sug-${first}`, at('09:20'), DAY, ACCOUNT);
    await pipeline.mergeWorkBlocks(others, DAY, ACCOUNT);
    const { suggestedLogs } = await look();
    expect(suggestedLogs.map(({ billable }) => billable ?? null)).toEqual([null, null, null]);
  });

  it('say once what both parts of a split say, when they are merged again', async () => {
    const { description } = await suggestionAt('09:10');
    const [block] = (await look()).workBlocks;
    await pipeline.splitWorkBlock(block?.id ?? '', at('09:12'), DAY, ACCOUNT);
    const halves = (await look()).workBlocks.slice(0, 2).map(({ id }) => id);
    await pipeline.mergeWorkBlocks(halves, DAY, ACCOUNT);
    expect((await suggestionAt('09:10')).description).toBe(description);
  });

  it('give what was merged a time of its own', async () => {
    const [, { id: first = '' } = {}, { id: second = '' } = {}] = (await look()).workBlocks;
    await pipeline.mergeWorkBlocks([first, second], DAY, ACCOUNT);
    const { id } = await suggestionAt('09:40');
    const times = { startTime: at('09:30'), endTime: at('10:20:20') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    expect(tell(await look()).slice(1)).toEqual(['09:30-10:20 pending']);
  });

  it('refuse what would touch logged time, or not be one piece', async () => {
    const ids = (await look()).workBlocks.map(({ id }) => id);
    const [first = '', second = '', third = ''] = ids;
    await expect(pipeline.mergeWorkBlocks([first, third], DAY, ACCOUNT)).rejects.toThrow(
      'Blocks must be adjacent (no gaps allowed)',
    );
    await pipeline.acceptSuggestion(`sug-${second}`, DAY, ACCOUNT, { timeLogId: 1 });
    await expect(pipeline.mergeWorkBlocks([first, second], DAY, ACCOUNT)).rejects.toThrow(
      "can't be merged because some of this time has already been logged",
    );
    await expect(pipeline.mergeWorkBlocksAroundLogged(ids, DAY, ACCOUNT)).rejects.toThrow(
      'There are no unlogged blocks next to each other to merge.',
    );
    await expect(pipeline.splitWorkBlock(second, at('09:45'), DAY, ACCOUNT)).rejects.toThrow(
      'Cannot split a work block whose time has already been logged',
    );
  });
});

describe('splitting a block', () => {
  const splitAt = async (clock: string): Promise<void> => {
    const time = at(clock);
    const block = (await look()).workBlocks.findLast(({ startTime }) => startTime < time);
    await pipeline.splitWorkBlock(block?.id ?? '', time, DAY, ACCOUNT);
  };

  it('loses nothing to the neighbour that one half joins', async () => {
    await record(...people.commuter(new RecordedDay(DAY)).events);
    await choose('10:30', 'p1');
    await splitAt('10:22');
    expect(tell(await look()).slice(1, 3)).toEqual([
      '08:15-10:22 pending',
      '10:22-10:35 accepted p1',
    ]);
  });

  it('gives no half to the neighbour’s project', async () => {
    await record(...people.commuter(new RecordedDay(DAY)).events);
    await choose('10:20', 'p1');
    await choose('10:30', 'p2');
    await splitAt('10:22');
    expect(tell(await look()).slice(1, 4)).toEqual([
      '08:15-10:22 accepted p1',
      '10:22-10:25 accepted p1',
      '10:25-10:35 accepted p2',
    ]);
  });

  it.each([null, 'p1'])('leaves a neighbour its description, and a half %s', async (project) => {
    const { events } = people.nightShift(new RecordedDay(DAY));
    await record(...events.filter(({ ts }) => ts <= at('22:06')));
    const { id } = await suggestionAt('21:35');
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, { description: 'Rounds' });
    if (project) await choose('21:50', project);
    await splitAt('21:55');
    expect((await suggestionAt('21:35')).description).toBe('Rounds');
    expect((await suggestionAt('21:50')).projectId).toBe(project);
  });

  it('hides no work that was recorded after it was hidden', async () => {
    const morning = (minutes: number) => new RecordedDay(DAY).at('09:00').use(editor, minutes);
    await record(...morning(30).events);
    await pipeline.discardSuggestion((await suggestionAt('09:10')).id, DAY, ACCOUNT);
    await record(...morning(60).events);
    await splitAt('09:12');
    expect(tell(await look())).toEqual([
      '09:00-09:12 discarded',
      '09:12-09:30 discarded',
      '09:30-10:00 pending',
    ]);
  });

  it('makes two of it, although the work in them changes', async () => {
    await record(...people.developer(new RecordedDay(DAY)).events);
    await choose('09:30', 'p1');
    await splitAt('09:12');
    expect(tell(await look()).slice(0, 3)).toEqual([
      '08:57-09:12 accepted p1',
      '09:12-10:00 accepted p1',
      '10:00-10:16 pending',
    ]);
  });
});

describe('a day that goes on', () => {
  const today = (): RecordedDay => new RecordedDay(DAY).at('09:00').use(editor, 30);

  it('offers the work after the logged time anew', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 1 });
    await record(...today().use(editor, 45).events);
    expect(tell(await look())).toEqual(['09:00-09:30 logged', '09:30-10:15 pending']);
    expect((await suggestionAt('10:00')).description).toContain('invoice.ts');
  });

  it('logs no more than the dialog showed', async () => {
    await record(...today().events);
    const { id, startTime, endTime } = await suggestionAt('09:10');
    await record(...today().use(editor, 45).events);
    expect(tell(await look())).toEqual(['09:00-10:15 pending']);
    await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 1, startTime, endTime });
    expect(tell(await look())).toEqual(['09:00-09:30 logged', '09:30-10:15 pending']);
  });

  it('leaves logged time whole, whatever the day turns out to be about', async () => {
    const { events } = people.accountant(new RecordedDay(DAY));
    await record(...events.filter(({ ts }) => ts <= at('09:45')));
    const { id, startTime, endTime } = await suggestionAt('09:40');
    await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 1 });
    await record(...events.filter(({ ts }) => ts > at('09:45')));
    expect(await suggestionAt('09:40')).toMatchObject({ timeLogId: 1, startTime, endTime });
  });

  it('offers the work after a time that was set by hand anew', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:00'), endTime: at('09:20'), duration: 1_200_000 };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await record(...today().use(editor, 45).events);
    expect(tell(await look())).toEqual(['09:00-09:20 pending', '09:30-10:15 pending']);
  });

  it('offers no time that was added by hand, unless it was decided about before', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:00'), endTime: at('10:00'), duration: 3_600_000 };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await record(...today().use(editor, 60).events);
    expect(tell(await look())).toEqual(['09:00-10:00 pending', '10:00-10:30 pending']);

    await choose('10:10', 'p1');
    const longer = { startTime: at('09:00'), endTime: at('10:15'), duration: 4_500_000 };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, longer);
    expect(tell(await look())).toEqual(['09:00-10:15 pending', '10:00-10:30 accepted p1']);
  });

  it('leaves the work before a suggestion what is left when it was made to begin earlier', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    const { id } = await suggestionAt('09:40');
    const times = { startTime: at('09:15'), endTime: at('10:00'), duration: 2_700_000 };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    expect(tell(await look())).toEqual(['09:00-09:15 pending', '09:15-10:00 pending']);
  });

  it('offers all other work still when a suggestion was moved to another time', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('12:00'), endTime: at('12:30'), duration: 1_800_000 };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    expect(tell(await look())).toEqual(['09:30-10:00 pending', '12:00-12:30 pending']);
  });

  it('offers no part of a split suggestion twice when one is logged', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    const { secondId } = await pipeline.splitSuggestion(id, at('09:15'), DAY, ACCOUNT);
    await pipeline.acceptSuggestion(secondId, DAY, ACCOUNT, { timeLogId: 1 });
    const expected = ['09:00-09:15 pending', '09:15-09:30 logged'];
    expect(tell(await look())).toEqual(expected);
    await record(...today().use(editor, 45).events);
    expect(tell(await look())).toEqual([...expected, '09:30-10:15 pending']);
    await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 2 });
    expect(tell(await look())).toHaveLength(3);
  });

  describe('after a part of a split got another time and was split again', () => {
    beforeEach(async () => {
      await record(...today().events);
      const { id } = await suggestionAt('09:10');
      const { secondId } = await pipeline.splitSuggestion(id, at('09:10'), DAY, ACCOUNT);
      const times = { startTime: at('09:12'), endTime: at('09:30') };
      await pipeline.updateSuggestion(secondId, DAY, ACCOUNT, times);
      await pipeline.splitSuggestion(secondId, at('09:20'), DAY, ACCOUNT);
    });

    it('offers no time twice', async () => {
      expect(tell(await look())).toEqual([
        '09:00-09:10 pending',
        '09:12-09:20 pending',
        '09:20-09:30 pending',
      ]);
    });

    it('splits no block in which a part is logged', async () => {
      const { id } = await suggestionAt('09:25');
      await pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 1 });
      const block = (await look()).workBlocks.find(({ endTime }) => endTime === at('09:30'));
      const time = (block?.endTime ?? 0) - 120_000;
      await expect(pipeline.splitWorkBlock(block?.id ?? '', time, DAY, ACCOUNT)).rejects.toThrow(
        'already been logged',
      );
    });
  });

  it('keeps the parts of a suggestion that began later than its block', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:08'), endTime: at('09:30') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT);
    expect(tell(await look())).toEqual([
      '09:00-09:08 pending',
      '09:08-09:20 pending',
      '09:20-09:30 pending',
    ]);
  });

  it('keeps what was decided about a part when the rest of its block is decided about', async () => {
    await record(...today().events);
    await choose('09:10', 'p1');
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:08'), endTime: at('09:30') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT);
    await choose('09:04', 'p2');
    expect(tell(await look())).toEqual([
      '09:00-09:08 accepted p2',
      '09:08-09:20 accepted p1',
      '09:20-09:30 pending p1',
    ]);
  });

  it('splits the rest of a block without touching the parts beside it', async () => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:04'), endTime: at('09:30') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    const { secondId } = await pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT);
    await pipeline.updateSuggestion(secondId, DAY, ACCOUNT, { description: 'Letters' });
    const [rest] = (await look()).workBlocks;
    await pipeline.splitWorkBlock(rest?.id ?? '', at('09:02'), DAY, ACCOUNT);
    expect(await suggestionAt('09:25')).toMatchObject({ id: secondId, description: 'Letters' });
  });

  it('offers nothing that was taken off a part by hand', async () => {
    await record(...today().use(editor, 30).events);
    const { id } = await suggestionAt('09:10');
    const { secondId } = await pipeline.splitSuggestion(id, at('09:10'), DAY, ACCOUNT);
    const later = { startTime: at('09:12'), endTime: at('10:00') };
    await pipeline.updateSuggestion(secondId, DAY, ACCOUNT, later);
    const last = await pipeline.splitSuggestion(secondId, at('09:20'), DAY, ACCOUNT);
    const shorter = { startTime: at('09:20'), endTime: at('09:45') };
    await pipeline.updateSuggestion(last.secondId, DAY, ACCOUNT, shorter);
    expect(tell(await look())).toEqual([
      '09:00-09:10 pending',
      '09:12-09:20 pending',
      '09:20-09:45 pending',
    ]);
  });

  it.each<[string, (id: string) => Promise<unknown>]>([
    ['logged', (id) => pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 1 })],
    ['discarded', (id) => pipeline.discardSuggestion(id, DAY, ACCOUNT)],
  ])('leaves a part alone when what remains before it is %s', async (status, decide) => {
    await record(...today().events);
    const { id } = await suggestionAt('09:10');
    await pipeline.splitSuggestion(id, at('09:20'), DAY, ACCOUNT);
    const times = { startTime: at('09:00'), endTime: at('09:10') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await pipeline.splitSuggestion(id, at('09:05'), DAY, ACCOUNT);
    await decide((await suggestionAt('09:15')).id);
    expect(tell(await look()).slice(2)).toEqual([`09:10-09:20 ${status}`, '09:20-09:30 pending']);
  });

  it('breaks no seconds off the work before what was hidden', async () => {
    const other = shown(editor.app, `New ${editor.title}`);
    await record(...new RecordedDay(DAY).at('09:00').use(editor, 29.95).use(other, 30).events);
    const [block] = (await look()).workBlocks;
    await pipeline.splitWorkBlock(block?.id ?? '', at('09:30'), DAY, ACCOUNT);
    await pipeline.discardSuggestion((await suggestionAt('09:40')).id, DAY, ACCOUNT);
    expect(tell(await look())).toEqual(['09:00-09:30 pending', '09:30-09:59 discarded']);
  });

  it('merges the part of a split with its block, which has another id since', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    const { id } = await suggestionAt('09:10');
    const times = { startTime: at('09:02'), endTime: at('09:30') };
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, times);
    await pipeline.splitSuggestion(id, at('09:15'), DAY, ACCOUNT);
    const ids = (await look()).workBlocks.map((block) => block.id);
    await pipeline.mergeWorkBlocks(ids.slice(-2), DAY, ACCOUNT);
    expect(tell(await look())).toEqual(['09:02-10:00 pending']);
  });

  it('keeps a decision about a block that grows', async () => {
    await record(...today().events);
    await choose('09:10', 'p1');
    await record(...today().use(editor, 45).events);
    expect(tell(await look())).toEqual(['09:00-10:15 accepted p1']);
  });

  it('keeps two decisions whose blocks have grown together', async () => {
    await record(...today().stop().at('09:50').use(editor, 25).events);
    await choose('09:10', 'p1');
    await choose('09:55', 'p2');
    // What could not be stored at once comes late.
    await record(...new RecordedDay(DAY).at('09:31').use(editor, 18).events);
    expect(tell(await look())).toEqual(['09:00-09:50 accepted p1', '09:50-10:15 accepted p2']);
    await record(...new RecordedDay(DAY).at('10:15').use(editor, 15).events);
    pipeline.makeDaysAnew();
    expect(tell(await look())).toEqual(['09:00-09:50 accepted p1', '09:50-10:30 accepted p2']);
  });

  it('shows a decision whose activity is gone', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    await choose('09:10', 'p1');
    await data.rawEvents.removeFromDay(DAY, ({ ts }) => (ts ?? 0) < at('09:30'));
    expect(tell(await look())).toEqual(['09:00-09:30 accepted p1', '09:30-10:00 pending']);
    expect(await suggestionAt('09:10')).toMatchObject({ surfacedOrphan: true });
  });

  it('takes an edit along when the first activity of a block changes', async () => {
    await record(...today().events);
    await choose('09:10', 'p1');
    await record(...new RecordedDay(DAY).at('08:56').use(editor, 4).events);
    const { id, storedAs } = await suggestionAt('09:10');
    expect(storedAs).toBeDefined();
    await pipeline.updateSuggestion(id, DAY, ACCOUNT, { description: 'Invoices' });
    expect(tell(await look())).toEqual(['08:56-09:30 accepted p1']);
    expect((await suggestionAt('09:10')).description).toBe('Invoices');
    expect(await data.getSuggestedLogs({ accountUuid: ACCOUNT })).toHaveLength(1);
  });
});

describe('decided two minutes after the page was drawn', () => {
  let shown: DayTimeline;
  let goOn: () => Promise<void>;
  beforeEach(async () => {
    const { events } = people.designer(new RecordedDay(DAY));
    const until = (clock: string) => events.filter(({ ts }) => ts <= at(clock));
    await record(...until('09:50'));
    shown = await look();
    expect(tell(shown)).toEqual(['09:30-09:42 pending', '09:42-09:49 pending']);
    await record(...until('09:52'));
    // By itself the day has one suggestion there now.
    expect(
      (await new TimeTrackingPipeline(data).getDayTimeline(DAY, ACCOUNT)).suggestedLogs,
    ).toHaveLength(1);
    goOn = () => record(...events);
  });

  it.each<[string, (id: string) => Promise<unknown>, string[]]>([
    [
      'a project, which goes along with what follows',
      (id) => pipeline.updateSuggestion(id, DAY, ACCOUNT, { projectId: 'p1' }),
      ['09:42-11:20 accepted p1'],
    ],
    [
      'a log',
      (id) => pipeline.acceptSuggestion(id, DAY, ACCOUNT, { timeLogId: 7 }),
      ['09:42-09:49 logged', '09:49-11:20 pending'],
    ],
    [
      'hiding',
      (id) => pipeline.discardSuggestion(id, DAY, ACCOUNT),
      ['09:42-09:49 discarded', '09:49-11:20 pending'],
    ],
    [
      'clearing',
      (id) => pipeline.setSuggestionsHidden([id], true, DAY, ACCOUNT),
      ['09:42-09:49 discarded', '09:49-11:20 pending'],
    ],
  ])('%s holds', async (_name, decide, expected) => {
    await decide(shown.suggestedLogs[1]?.id ?? '');
    await goOn();
    expect(tell(await look())).toEqual([
      '09:30-09:42 pending',
      ...expected,
      '11:20-12:13 pending',
      '12:13-12:21 pending',
      '13:15-15:45 pending',
    ]);
  });

  it('clearing can be undone', async () => {
    const ids = shown.suggestedLogs.map(({ id }) => id);
    const hidden = await pipeline.setSuggestionsHidden(ids, true, DAY, ACCOUNT);
    expect(hidden).toEqual(ids);
    await goOn();
    expect(await pipeline.setSuggestionsHidden(hidden, false, DAY, ACCOUNT)).toEqual(ids);
    expect(tell(await look())[0]).toBe('09:30-11:20 pending');
  });

  it('a split and a merge reach what the blocks have become', async () => {
    const ids = shown.workBlocks.map(({ id }) => id);
    await pipeline.mergeWorkBlocks(ids, DAY, ACCOUNT);
    expect(tell(await look())).toEqual(['09:30-09:51 pending']);
    await pipeline.splitWorkBlock(ids[1] ?? '', at('09:45'), DAY, ACCOUNT);
    expect(tell(await look())).toEqual(['09:30-09:45 pending', '09:45-09:51 pending']);
  });
});

it('takes decisions about a day that was recorded in another time zone', async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  await record(...new RecordedDay(DAY).at('22:00').use(editor, 30).events);
  vi.stubEnv('TZ', 'Asia/Tokyo');
  const [{ id } = { id: '' }] = (await look()).suggestedLogs;
  await pipeline.updateSuggestion(id, DAY, ACCOUNT, { projectId: 'p1' });
  await pipeline.updateSuggestion(id, DAY, ACCOUNT, { description: 'Invoices' });
  expect((await look()).suggestedLogs).toMatchObject([
    { projectId: 'p1', description: 'Invoices' },
  ]);
});

describe('what is kept', () => {
  it('is a past day until something of it changes, for one account', async () => {
    await record(...new RecordedDay(DAY).at('09:00').use(editor, 30).events);
    const first = await look();
    expect(await look()).toBe(first);
    await record(...new RecordedDay('2026-03-11').at('09:00').use(editor, 30).events);
    expect(await look()).toBe(first);
    await pipeline.getDayTimeline(DAY, 'account-2');
    expect(await look()).not.toBe(first);
    const second = await look();
    await record(...new RecordedDay(DAY).at('11:00').use(editor, 30).events);
    expect(await look()).not.toBe(second);
  });

  it('is a day that is being made, unless something changed since that began', async () => {
    await record(...new RecordedDay(DAY).at('09:00').use(editor, 30).events);
    const [first, second] = [look(), look()];
    pipeline.makeDaysAnew();
    const third = look();
    expect(await second).toBe(await first);
    expect(await third).not.toBe(await first);
    expect(await look()).toBe(await third);
  });

  it('is today for half a minute', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: at('12:00') });
    await record(...new RecordedDay(DAY).at('09:00').use(editor, 30).events);
    const first = await look();
    await record(...new RecordedDay(DAY).at('11:00').use(editor, 30).events);
    vi.setSystemTime(at('12:00:29'));
    expect(await look()).toBe(first);
    vi.setSystemTime(at('12:00:31'));
    expect((await look()).suggestedLogs).toHaveLength(2);
  });
});

it('lists the past days with work that is neither logged nor hidden', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-12T08:00') });
  for (const date of ['2026-02-25', DAY, '2026-03-11', '2026-03-12']) {
    await record(...new RecordedDay(date).at('09:00').use(editor, 30).events);
  }
  const { id } = await suggestionAt('09:10');
  const list = async (): Promise<string[]> =>
    (await pipeline.getDaysToReview(ACCOUNT)).map(({ date, count }) => `${date}: ${count}`);
  expect(await list()).toEqual(['2026-03-11: 1', `${DAY}: 1`]);
  await pipeline.discardSuggestion(id, DAY, ACCOUNT);
  expect(await list()).toEqual(['2026-03-11: 1']);
});

describe('projects', () => {
  const rule = {
    name: 'Billing',
    field: 'title',
    matchType: 'contains',
    pattern: 'billing',
    target: { projectId: '5', projectName: 'Billing' },
  };

  it('are proposed by rules and by earlier work, with the windows that led there', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    await choose('09:40', '8');
    await look();
    await data.guessRules.saveRules(ACCOUNT, [rule]);
    pipeline.clearCache();
    const open = await suggestionAt('09:10');
    expect(open.projectGuesses).toMatchObject([{ source: 'rule', projectId: '5' }]);
    expect(open.guessSources?.items).toContainEqual(
      expect.objectContaining({ appName: 'Visual Studio Code', ruleMatched: true }),
    );
    const chosen = await suggestionAt('09:40');
    expect([chosen.projectGuesses, chosen.guessSources?.items.length]).toEqual([undefined, 2]);

    await record(...new RecordedDay('2026-03-11').at('09:00').use(figma, 30).events);
    const next = await pipeline.getDayTimeline('2026-03-11', ACCOUNT);
    expect(next.suggestedLogs[0]?.projectGuesses).toMatchObject([
      { source: 'history', projectId: '8' },
    ]);
  });

  it('are proposed anew for the other days after a correction', async () => {
    const NEXT = '2026-03-11';
    for (const day of [DAY, NEXT]) {
      await record(...new RecordedDay(day).at('09:00').use(figma, 30).events);
    }
    const proposed = async (): Promise<unknown[]> => {
      await look();
      const { suggestedLogs } = await pipeline.getDayTimeline(NEXT, ACCOUNT);
      return suggestedLogs.flatMap(({ projectGuesses = [] }) =>
        projectGuesses.map(({ projectId }) => projectId),
      );
    };
    await choose('09:10', '8');
    expect(await proposed()).toEqual(['8']);
    await choose('09:10', '9');
    expect(await proposed()).toEqual(['9']);
  });

  it('are not learned from a day that is deleted while it is being made', async () => {
    await record(...new RecordedDay(DAY).at('09:00').use(figma, 30).events);
    await choose('09:10', 'p1');
    const { getSuggestedLogs } = data;
    vi.spyOn(data, 'getSuggestedLogs').mockImplementationOnce(async (query) => {
      const states = await getSuggestedLogs.call(data, query);
      await data.clearAllTimeAssistantData();
      return states;
    });
    expect(tell(await look())[0]).toMatch(/ p1$/);
    expect(data.projectGuess.getMemory(ACCOUNT)).toEqual([]);
  });

  it('are shown for rules before these are saved', async () => {
    await record(...[editor, figma].reduce(halfHour, new RecordedDay(DAY).at('09:00')).events);
    const previews = await pipeline.previewRules(DAY, ACCOUNT, [rule, { ...rule, enabled: false }]);
    expect(previews.map(({ matches, wins }) => [matches, wins])).toEqual([
      [1, 1],
      [1, 0],
    ]);
  });
});
