import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it } from 'vitest';
import { reactive, type Component } from 'vue';
import { settingsValuesOf, type SettingsValues } from '../saving/settings-values';
import type { ShownSettings } from '../setting-gates';
import SettingsShortcutsPanel from '../shortcuts/SettingsShortcutsPanel.vue';
import { nothingTrackedChoices } from './reminder-choices';
import SettingsNotificationsPanel from './SettingsNotificationsPanel.vue';
import SettingsTimeTrackingPanel from './SettingsTimeTrackingPanel.vue';
import { weeklyTargetText, workingHoursUsers } from './working-hours-texts';

let settings: SettingsValues;

beforeEach(() => {
  createTestBridge();
  setActivePinia(createPinia());
  settings = reactive(settingsValuesOf(useSettingsStore()));
});

const open = (panel: Component, shown: ShownSettings) =>
  mount(panel, { props: { settings, shown } });

it('rounds to an offered interval or a typed one', async () => {
  const panel = open(SettingsTimeTrackingPanel, { roundTimeToNearest: true });
  const custom = panel.get<HTMLInputElement>('[aria-label^="Custom rounding"]');
  const chosen = () => panel.get<HTMLInputElement>('[type="radio"]:checked').element.value;

  await panel.get('[value="15"]').setValue();
  expect(settings.roundTimeToNearest).toBe(15);
  await panel.get('[value="custom"]').setValue();
  expect(settings.roundTimeToNearest).toBe(10);

  const typed: [string, number | '', string][] = [
    ['5', 5, '5'],
    ['50', 50, 'custom'],
    ['', '', 'custom'],
    ['0', 0, '0'],
  ];
  for (const [text, minutes, option] of typed) {
    await custom.setValue(text);
    expect([settings.roundTimeToNearest, chosen(), custom.element.value]).toEqual([
      minutes,
      option,
      text,
    ]);
  }
});

it.each([
  ['7,5', 7.5],
  ['７.25', 7.25],
  ['7h30', NaN],
  ['1 0', NaN],
])('takes a typed %s for no other number', async (text, hours) => {
  const panel = open(SettingsTimeTrackingPanel, { workingHours: true, dailyTargetHours: true });
  const field = panel.get<HTMLInputElement>('[data-settings-field="dailyTargetHours"] input');
  await field.setValue(text);
  expect([settings.dailyTargetHours, field.element.value]).toEqual([hours, text]);
});

it('stores the volume once, where the slider is let go', async () => {
  const panel = open(SettingsNotificationsPanel, {});
  const slider = panel.get<HTMLInputElement>('[type="range"]');
  slider.element.value = '0.8';
  await slider.trigger('input');
  expect([panel.text().includes('80%'), settings.volume]).toEqual([true, 0.5]);
  await slider.trigger('change');
  expect(settings.volume).toBe(0.8);
});

it.each([
  ['CommandOrControl+Alt+T', '"Quick add task"'],
  ['CommandOrControl+Alt+X', 'another app'],
])('tells who has the keys %s that a shortcut was to get', (notepadShortcut, holder) => {
  Object.assign(settings, { notepadShortcut });
  const status = { quickAddTask: 'registered', notepad: 'failed' } as const;
  const panel = mount(SettingsShortcutsPanel, { props: { settings, status } });
  expect(panel.get('[role="alert"]').text()).toContain(`: ${holder} is using it.`);
});

it.each([
  [7.5, 5, '37.5 hours: this times your 5 working days.'],
  [7.25, 3, '21.75 hours: this times your 3 working days.'],
  [8, 1, '8 hours: this times your 1 working day.'],
  ['', 5, 'this times your working days.'],
  [8, 0, 'this times your working days.'],
] as const)('%s hours on %s days are the weekly target', (hours, days, text) => {
  expect(weeklyTargetText(hours, days)).toBe(`Your weekly target is ${text}`);
});

it('names who follows the working hours', () => {
  const all = { reminders: true, dailyTargetHours: true, timeAssistant: true };
  expect(workingHoursUsers(all)).toBe(
    'One set of hours, used by reminders, the weekly target and Time Assistant, when it only records during working hours.',
  );
  expect(workingHoursUsers({})).toBe('');
});

it('offers a stored delay that is no longer among the choices', () => {
  expect(nothingTrackedChoices(180).map(({ label }) => label)).toEqual([
    '30 minutes',
    '1 hour',
    '90 minutes',
    '2 hours',
    '3 hours',
  ]);
});
