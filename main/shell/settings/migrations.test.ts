import type { SettingsRecord } from '@common/settings/records';
import { expect, it, vi } from 'vitest';
import { migrateDevToolsDefault, settingsMigrationPatch } from './migrations';

type Stored = Partial<SettingsRecord>;

const upToDate: Stored = {
  workingHours: { startTime: '08:00', endTime: '16:00', daysOfWeek: [1, 2] },
  scrollLongTimerNamesCompact: true,
  scrollLongTimerNamesFull: true,
  theme: 'system',
};
const reminders = {
  startTime: '07:00',
  endTime: '15:00',
  daysOfWeek: [1, 2, 3],
  intervalMinutes: 30,
  nothingTrackedEnabled: true,
  nothingTrackedAfterMinutes: 60,
};
const schedule = { enabled: true, startTime: '10:00', endTime: '18:00', daysOfWeek: [5, 1] };
const remindedHours = { startTime: '07:00', endTime: '15:00', daysOfWeek: [1, 2, 3] };

it.each<{ name: string; stored: Stored; patch: object; applied: string[] }>([
  { name: 'settings of this version', stored: {}, patch: {}, applied: [] },
  {
    name: 'recording hours that those of the reminders replace',
    stored: { workingHours: undefined, reminders, timeAssistantTrackingSchedule: schedule },
    patch: {
      workingHours: remindedHours,
      workingHoursNotice: {
        used: remindedHours,
        replaced: { startTime: '10:00', endTime: '18:00', daysOfWeek: [1, 5] },
      },
    },
    applied: ['workingHours from reminders', 'working hours notice'],
  },
  {
    name: 'the same hours twice, the days in another order',
    stored: {
      workingHours: undefined,
      reminders,
      timeAssistantTrackingSchedule: { ...remindedHours, enabled: true, daysOfWeek: [3, 2, 1] },
    },
    patch: { workingHours: remindedHours },
    applied: ['workingHours from reminders'],
  },
  {
    name: 'reminders on no day',
    stored: { workingHours: undefined, reminders: { ...reminders, daysOfWeek: [] } },
    patch: {
      workingHours: { startTime: '09:00', endTime: '17:30', daysOfWeek: [1, 2, 3, 4, 5] },
      'notify.start': false,
      'reminders.nothingTrackedEnabled': false,
    },
    applied: ['workingHours from default', 'reminders with no days switched off'],
  },
  {
    name: 'the former single switch for long names, off',
    stored: {
      scrollLongTimerNames: false,
      scrollLongTimerNamesCompact: undefined,
      scrollLongTimerNamesFull: undefined,
    },
    patch: { scrollLongTimerNamesCompact: false, scrollLongTimerNamesFull: false },
    applied: ['scroll timer names merged'],
  },
  {
    name: 'one of the two switches for long names on',
    stored: { scrollLongTimerNamesCompact: false },
    patch: { scrollLongTimerNamesCompact: true, scrollLongTimerNamesFull: true },
    applied: ['scroll timer names merged'],
  },
  {
    name: 'a cleared shortcut, which works again',
    stored: { notepadShortcut: '', quickAddTaskShortcut: 'Alt+K' },
    patch: { notepadShortcut: 'CommandOrControl+Alt+N' },
    applied: ['cleared shortcuts have their defaults'],
  },
  {
    name: 'no theme',
    stored: { theme: undefined },
    patch: { theme: 'light' },
    applied: ['theme kept as light'],
  },
])('brings up to date: $name', ({ stored, patch, applied }) => {
  expect(settingsMigrationPatch({ ...upToDate, ...stored })).toEqual({ patch, applied });
});

it('takes the developer tools from released apps once, and again when that was not saved', async () => {
  const save = vi.fn(() => Promise.resolve());
  const migrate = (settings: Stored, production = true) =>
    migrateDevToolsDefault({ settings, production, save });

  save.mockRejectedValueOnce(new Error('disk full'));
  expect(await migrate({ enableDevTools: true })).toEqual({ enableDevTools: true });
  const migrated = await migrate({ enableDevTools: true });
  expect(migrated).toEqual({ enableDevTools: false, devToolsDefaultMigrated: true });
  expect(save).toHaveBeenLastCalledWith(migrated);

  save.mockClear();
  const chosen = { enableDevTools: true, devToolsDefaultMigrated: true };
  expect(await migrate(chosen)).toEqual(chosen);
  expect(await migrate({ enableDevTools: true }, false)).toEqual({ enableDevTools: true });
  expect(save).not.toHaveBeenCalled();
});
