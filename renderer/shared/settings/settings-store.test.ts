import type { SettingsRecord, SettingsSave } from '@common/settings/records';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useSettingsStore } from './settings-store';

/** The data store, with saves that end when the test says so. */
function startPage(stored: SettingsRecord | null) {
  let document = stored;
  const saves: { patch: SettingsSave; end: (error?: Error) => void }[] = [];
  const bridge = createTestBridge({
    dbGetSettings: async () => structuredClone(document),
    dbCreateSettings: async (fields) => (document = { _id: 'new', ...structuredClone(fields) }),
    dbSaveSettings: (patch) =>
      new Promise((resolve, reject) => {
        const end = (error?: Error) => {
          if (error) return reject(error);
          resolve((document = { ...document, ...patch }));
        };
        saves.push({ patch: structuredClone(patch), end });
      }),
  });
  return { ...bridge, saves, settings: useSettingsStore() };
}

beforeEach(() => {
  setActivePinia(createPinia());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

it('creates the document when there is none, and then saves into it', async () => {
  const { settings, desktop, saves } = startPage(null);
  const waiting = settings.saveFields({ theme: 'dark' });
  await flushPromises();
  expect(saves).toEqual([]);

  await settings.loadSettings();
  const created = desktop.dbCreateSettings.mock.calls[0]?.[0];
  expect(created).toMatchObject({
    theme: 'auto',
    notify: { delete: true, idle: true, long: true, start: true },
    compactMode: false,
    lastSelectedTimerId: null,
  });
  expect(created?.columns?.[2]).toMatchObject({ name: 'tasklist', visible: false });
  expect(created).not.toHaveProperty('windowBounds');
  await flushPromises();
  expect(saves).toMatchObject([{ patch: { _id: 'new', theme: 'dark' } }]);
  saves[0]?.end();
  expect(await waiting).toBe(true);
});

it('takes over the document that another window created first', async () => {
  const { settings, desktop } = startPage(null);
  desktop.dbCreateSettings.mockResolvedValue({ _id: 'other', theme: 'dark' });
  await settings.loadSettings();
  expect([settings.settingsId, settings.theme]).toEqual(['other', 'dark']);
});

it('makes no second document when the stored one cannot be read', async () => {
  const { settings, desktop } = startPage(null);
  desktop.dbGetSettings.mockRejectedValue(new Error('busy'));
  await settings.loadSettings();
  expect(desktop.dbCreateSettings).not.toHaveBeenCalled();
  expect(await settings.saveFields({ theme: 'dark' })).toBe(false);
});

it('tells the main process what was saved, but for single fields', async () => {
  const { settings, desktop, saves } = startPage({ _id: 's' });
  await settings.loadSettings();
  expect(await settings.saveFields({})).toBe(true);

  const both = settings.saveFields({ theme: 'dark', 'notify.start': false });
  const single = settings.saveSingleField('lastSelectedTimerId', '7');
  await flushPromises();
  for (const save of saves) save.end();
  expect(await Promise.all([both, single])).toEqual([true, true]);
  expect(saves.map(({ patch }) => patch)).toEqual([
    { _id: 's', theme: 'dark', 'notify.start': false },
    { _id: 's', lastSelectedTimerId: '7' },
  ]);
  expect(desktop.onSettingsChanged.mock.calls).toEqual([
    [{ changedKeys: ['theme', 'notify.start'] }],
  ]);
});

it('keeps what is being saved over a reload, until its newest save has ended', async () => {
  const notify = { delete: true, idle: true, long: true, start: true };
  const { settings, saves } = startPage({ _id: 's', idleTime: 10, notify });
  await settings.loadSettings();
  const reloaded = async () => {
    await settings.loadSettings();
    return [settings.idleTime, settings.notifyStart];
  };
  const older = settings.saveFields({ idleTime: 20, 'notify.start': false });
  const newer = settings.saveFields({ idleTime: 30 });
  await flushPromises();
  expect(await reloaded()).toEqual([30, false]);

  saves[0]?.end(new Error('disk full'));
  await expect(older).rejects.toThrow('disk full');
  expect(await reloaded()).toEqual([30, true]);

  saves[1]?.end(new Error('disk full'));
  await expect(newer).rejects.toThrow('disk full');
  expect((await reloaded())[0]).toBe(10);
});

it('clears the notice of shared working hours, and orders columns around the time', async () => {
  const hours = { startTime: '08:00', endTime: '16:00', daysOfWeek: [1] };
  const { settings, saves } = startPage({
    _id: 's',
    workingHoursNotice: { used: hours, replaced: hours },
  });
  await settings.loadSettings();
  void settings.dismissWorkingHoursNotice();
  await flushPromises();
  expect(settings.workingHoursNotice).toBe(null);
  expect(saves).toMatchObject([{ patch: { workingHoursNotice: null } }]);

  settings.setColumnVisibility('project', false);
  settings.setColumnOrder(
    settings.columns
      .filter(({ name }) => name !== 'time')
      .slice(0, 2)
      .reverse(),
  );
  expect(settings.columns.map(({ name, visible }) => [name, visible])).toEqual([
    ['project', false],
    ['name', true],
    ['time', true],
  ]);
});
