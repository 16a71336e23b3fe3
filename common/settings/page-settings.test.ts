import { expect, it } from 'vitest';
import { defaultPageSettings, pageSettingsOf, withoutMisfits } from './page-settings';
import type { PageSettings, SettingsRecord } from './records';

/** Documents of other versions hold what today's types don't allow. */
function load(stored: Record<string, unknown>): PageSettings {
  return pageSettingsOf({ _id: 's', ...stored } as SettingsRecord, defaultPageSettings());
}

it.each<[keyof PageSettings, Record<string, unknown>, unknown]>([
  ['theme', {}, 'light'],
  ['idleTime', { idleTime: 0 }, 0],
  ['idleTime', { idleTime: null }, 15],
  ['documentEditorFolder', { documentEditorFolder: 7 }, ''],
  ['documentEditorUploadDelay', { documentEditorUploadDelay: '300' }, 300],
  ['documentEditorUploadDelay', { documentEditorUploadDelay: 45 }, 120],
  ['documentEditorUploadDelay', { documentEditorUploadDelay: '' }, 120],
  ['notify', { notify: { start: false } }, { delete: true, idle: true, long: true, start: false }],
  ['notify', {}, { delete: true, idle: true, long: true, start: true }],
  ['externalLinkTarget', { externalLinkTarget: 'window' }, 'browser'],
  ['dockBadgeCount', { dockBadgeCount: 'all' }, 'inbox'],
  ['tabNameOrder', { tabNameOrder: 'page-first' }, 'page-first'],
  ['aiFeaturesEnabled', { aiFeaturesEnabled: 'no' }, true],
  ['timeAssistantBlockedSites', { timeAssistantBlockedSites: 'a.example' }, []],
  ['workingHoursNotice', { workingHoursNotice: { replaced: {} } }, null],
  ['scrollLongTimerNamesFull', { scrollLongTimerNames: false }, false],
  [
    'scrollLongTimerNamesFull',
    { scrollLongTimerNames: false, scrollLongTimerNamesCompact: true },
    true,
  ],
])('reads %s from %o', (key, stored, value) => {
  expect(load(stored)[key]).toEqual(value);
});

it('leaves out what is of another kind, and keeps what later versions may know', () => {
  const sound = { _id: 's', idleTime: '15', notify: {}, windowBounds: { x: 1 }, later: [1] };
  const misfits = {
    timeAssistantExcludedApps: 'Slack',
    workingHours: [9, 17],
    volume: {},
    theme: 5,
  };
  const lists = { timeAssistantPrivateApps: ['Mail', null, 5], columns: [null, { name: 'time' }] };
  const stored = { ...sound, ...misfits, ...lists } as unknown as SettingsRecord;
  expect(withoutMisfits(stored)).toEqual({
    ...sound,
    timeAssistantPrivateApps: ['Mail'],
    columns: [{ name: 'time' }],
  });
});

it('completes a stored list of columns around what it has', () => {
  const stored = ['status', 'name', 'name', 'project'].map((name) => ({ name, text: 'Old title' }));
  const { columns } = load({ columns: [null, ...stored] });
  expect(columns.map(({ name }) => name)).toEqual([
    'name',
    'project',
    'tasklist',
    'task',
    'company',
    'estimate',
    'startTime',
    'time',
  ]);
  expect(columns[0]).toEqual({
    name: 'name',
    text: 'Timer',
    visible: false,
    sortable: true,
    resizable: true,
  });
});

it('keeps the stored order, and the time in sight', () => {
  const columns = ['startTime', 'name', 'custom'].map((name) => ({
    name,
    text: name,
    visible: false,
  }));
  const loaded = load({ columns }).columns.map(({ name, visible }) => `${name} ${visible}`);
  expect(loaded.slice(0, 3)).toEqual(['startTime false', 'time true', 'name false']);
  expect(loaded.at(-1)).toBe('custom false');
});
