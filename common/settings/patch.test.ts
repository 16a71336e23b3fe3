import { expect, it } from 'vitest';
import { applyPatch, changedKeysOf, dirtyKeys, refreshSnapshot, toDocumentPatch } from './patch';

it.each([
  [{ changedKeys: ['theme', '', 3, 'theme', 'notify.start'] }, ['theme', 'notify.start']],
  [{ _id: 's', id: 's', idleTime: 5 }, ['idleTime']],
  [['theme'], []],
  [null, []],
])('reads the changed keys of %o', (message, keys) => {
  expect(changedKeysOf(message)).toEqual(keys);
});

it('lays a patch over a copy of the record', () => {
  const notify = { start: true, idle: true };
  const record = { _id: 's', theme: 'light', notify };
  const reminders = { 'reminders.intervalMinutes': 15 };
  expect(
    applyPatch(record, { _id: 'x', theme: 'dark', 'notify.start': false, ...reminders }),
  ).toEqual({
    _id: 's',
    theme: 'dark',
    notify: { start: false, idle: true },
    reminders: { intervalMinutes: 15 },
  });
  expect(notify.start).toBe(true);
  expect(applyPatch(null, undefined)).toEqual({});
});

it('tells what was edited, and writes it as the document has it', () => {
  const baseline = { notifyStart: true, logLevels: ['INFO'], volume: 1 };
  const values = { notifyStart: false, logLevels: ['INFO'], volume: 0.5 };
  expect(dirtyKeys(values, baseline)).toEqual(['notifyStart', 'volume']);
  expect(toDocumentPatch(values, ['notifyStart', 'volume', 'theme'])).toEqual({
    'notify.start': false,
    volume: 0.5,
  });
});

it('refreshes what is not being edited', () => {
  const baseline = { theme: 'light', volume: 1, idleTime: 15, starredOnly: false };
  const values = { theme: 'dark', volume: 1, idleTime: 20, starredOnly: false };
  const stored = { theme: 'auto', volume: 0.2, idleTime: 20, other: 1 };
  expect(refreshSnapshot(values, baseline, stored)).toEqual({
    refreshed: ['volume'],
    kept: ['theme'],
  });
  expect(values).toEqual({ theme: 'dark', volume: 0.2, idleTime: 20, starredOnly: false });
  expect(baseline.volume).toBe(0.2);
});
