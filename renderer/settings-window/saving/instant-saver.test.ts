import { beforeEach, expect, it, vi } from 'vitest';
import { documentPatchFor } from './field-rules';
import { createInstantSaver, type InstantSaver } from './instant-saver';

let values: Record<string, unknown>;
let stored: Record<string, unknown>;
let saved: [string, unknown][];
/** What the window would have stored for it if it ended now. */
let pending: Record<string, unknown>;
let saver: InstantSaver;

beforeEach(() => {
  vi.useFakeTimers();
  const start = {
    idleTime: 15,
    timeAssistantIdleTimeout: 90,
    dailyTargetHours: 7.5,
    roundTimeToNearest: 0,
    theme: 'light',
    workingHours: { startTime: '09:00', endTime: '17:30', daysOfWeek: [1] },
  };
  values = structuredClone(start);
  stored = structuredClone(start);
  saved = [];
  pending = {};
  saver = createInstantSaver({
    read: (field) => values[field],
    write: (field, value) => (values[field] = value),
    baseline: (field) => stored[field],
    commit(field, value) {
      stored[field] = value;
      saved.push([field, value]);
    },
    onChange: () => (pending = saver.pendingPatch()),
  });
});

function change(field: string, value: unknown) {
  values[field] = value;
  return saver.changed(field);
}

it.each([
  ['theme', 'dark', 'saved'],
  ['roundTimeToNearest', 15, 'saved'],
  ['roundTimeToNearest', 7, 'scheduled'],
  ['roundTimeToNearest', '7', 'invalid'],
  ['roundTimeToNearest', 60, 'invalid'],
  ['idleTime', 20, 'scheduled'],
  ['idleTime', 150, 'invalid'],
  ['idleTime', '', 'invalid'],
  ['idleTime', 15, 'unchanged'],
])('%s %o is %s', (field, value, outcome) => {
  expect(change(field, value)).toBe(outcome);
  expect(saved).toEqual(outcome === 'saved' ? [[field, value]] : []);
  vi.advanceTimersByTime(400);
  expect(saved).toHaveLength(outcome === 'saved' || outcome === 'scheduled' ? 1 : 0);
});

it('stores once, a pause after the last key, and nothing when the old value is back', () => {
  change('idleTime', 2);
  vi.advanceTimersByTime(399);
  change('idleTime', 25);
  vi.advanceTimersByTime(399);
  expect(saved).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(saved).toEqual([['idleTime', 25]]);

  change('idleTime', 3);
  expect(change('idleTime', 25)).toBe('unchanged');
  vi.advanceTimersByTime(1000);
  expect(saved).toHaveLength(1);
});

it.each([
  ['idleTime', 1, 15],
  ['roundTimeToNearest', 7, 5],
])('leaves nothing of a typed %s that was taken back at once', (field, typed, chosen) => {
  change(field, typed);
  expect(pending).toEqual({ [field]: typed });
  change(field, chosen);
  expect(pending).toEqual({});
});

it.each([
  ['idleTime', 150, 120],
  ['idleTime', 2.5, 3],
  ['idleTime', '', 15],
  ['timeAssistantIdleTimeout', 10, 30],
  ['dailyTargetHours', 0.3, 0.5],
  ['dailyTargetHours', 30, 24],
  ['roundTimeToNearest', 60, 59],
  ['roundTimeToNearest', 0.4, 1],
])('repairs %s %o when the field is left', async (field, typed, repaired) => {
  const before = stored[field];
  change(field, typed);
  await saver.flush(field);
  expect(values[field]).toBe(repaired);
  expect(saved).toEqual(repaired === before ? [] : [[field, repaired]]);
  expect(saver.problems()).toEqual({});
});

it('takes back working hours that end before they start, and never tells them as pending', async () => {
  const hours = { startTime: '18:00', endTime: '17:30', daysOfWeek: [1] };
  expect(change('workingHours', hours)).toBe('invalid');
  expect(saver.problemFor('workingHours')).toBe('The end time has to be after the start time.');
  change('idleTime', 150);
  change('dailyTargetHours', 6);
  expect(saver.pendingPatch()).toEqual({ idleTime: 120, dailyTargetHours: 6 });
  await saver.flush();
  expect(values.workingHours).toEqual(stored.workingHours);
  expect(saved.map(([field]) => field).sort()).toEqual(['dailyTargetHours', 'idleTime']);
});

it('waits for every store under way, also for one that fails', async () => {
  let fail = (_error: Error): void => {};
  const slow = createInstantSaver({
    read: () => 'dark',
    write: () => {},
    baseline: () => 'light',
    commit: () => new Promise((_resolve, reject) => (fail = reject)),
  });
  slow.changed('theme');
  let isDone = false;
  const flushed = slow.flush('other').then(() => (isDone = true));
  await vi.advanceTimersByTimeAsync(1000);
  expect([isDone, slow.busy()]).toEqual([false, true]);
  fail(new Error('disk'));
  await flushed;
  expect(slow.busy()).toBe(false);
});

it.each([
  ['notifyIdle', false, { 'notify.idle': false }],
  ['scrollTimerNames', true, { scrollLongTimerNamesCompact: true, scrollLongTimerNamesFull: true }],
  ['theme', 'dark', { theme: 'dark' }],
])('writes %s under the keys of the document', (field, value, patch) => {
  expect(documentPatchFor(field, value)).toEqual(patch);
});
