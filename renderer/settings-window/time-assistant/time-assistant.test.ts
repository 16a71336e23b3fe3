import type { DayDeletionPreview } from '@common/time-assistant/records/day';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it } from 'vitest';
import { reactive } from 'vue';
import { settingsValuesOf, type SettingsValues } from '../saving/settings-values';
import { deletionQuestion, nothingRecordedText } from './day-deletion-texts';
import { hoursSummary } from './hours-summary';
import { isShorter, retentionChoices } from './retention';
import SettingsTimeAssistantPanel from './SettingsTimeAssistantPanel.vue';

let settings: SettingsValues;

async function openPanel() {
  const bridge = createTestBridge({
    timeAssistantRecentApps: async () => [
      { appName: 'Mail', exeName: null, lastSeen: 2 },
      { appName: 'Chess', exeName: null, lastSeen: 1 },
    ],
  });
  setActivePinia(createPinia());
  settings = reactive(settingsValuesOf(useSettingsStore()));
  const panel = mount(SettingsTimeAssistantPanel, { props: { settings } });
  await flushPromises();
  const type = async (label: string, text: string) => {
    const field = panel.get(`[aria-label="${label}"]`);
    await field.setValue(text);
    await field.trigger('keydown', { key: 'Enter' });
    return (field.element as HTMLInputElement).value;
  };
  return { ...bridge, panel, type };
}

it('keeps a list of blocked apps without doubles, offered from those used lately', async () => {
  const { panel, type } = await openPanel();
  const recent = () => panel.find('[aria-label="Block an app you used recently"]');
  expect(recent().text()).toContain('Mail');
  expect(await type('App name to block', ' Mail ')).toBe('');
  expect(await type('App name to block', 'mail')).toBe('');
  expect(await type('App name to block', '  ')).toBe('  ');
  expect(settings.timeAssistantBlockedApps).toEqual(['Mail']);
  expect(recent().text()).not.toContain('Mail');
  await recent().setValue('Chess');
  expect(settings.timeAssistantBlockedApps).toEqual(['Mail', 'Chess']);
  expect(recent().exists()).toBe(false);
  await panel.get('[aria-label="Stop blocking Mail"]').trigger('click');
  expect(settings.timeAssistantBlockedApps).toEqual(['Chess']);
});

it('tells what a blocked website matches', async () => {
  const { panel, type } = await openPanel();
  await type('Website to block', 'Finch.example');
  expect(settings.timeAssistantBlockedSites).toEqual(['Finch.example']);
  expect(panel.text()).toContain('containing “finch.example” or “finch”');
});

const preview = (counts: Partial<DayDeletionPreview>): DayDeletionPreview => ({
  date: '2027-01-04',
  events: 12,
  otherAccountEvents: 0,
  suggestions: 0,
  loggedKept: 0,
  ...counts,
});
const scope = { day: '2027-01-04', today: '2027-01-04', siteName: 'Acme' };

it.each([
  [
    { suggestions: 1, loggedKept: 1 },
    "This deletes the activity recorded for Acme today, and 1 suggestion from it you haven't logged. Time already logged to Lumivane stays, and so does the suggestion you logged. This can't be undone.",
  ],
  [
    { loggedKept: 2, otherAccountEvents: 3 },
    "This deletes the activity recorded for Acme today. Time already logged to Lumivane stays, and so do the 2 suggestions you logged. Activity recorded while another account was selected is kept; switch to that account to delete it. This can't be undone.",
  ],
])('asks before a day goes, by what goes and what stays: %o', (counts, question) => {
  expect(deletionQuestion(preview(counts), scope)).toBe(question);
});

it('names the day when nothing was recorded on it', () => {
  const text = nothingRecordedText(preview({}), { ...scope, today: '2027-01-05', siteName: '' });
  expect(text).toMatch(/for the account you're signed in to on Monday.*2027\.$/);
});

it.each([
  [[1, 2, 3, 4, 5], 'Mon–Fri'],
  [[0, 6], 'Sat, Sun'],
  [[0, 5, 6], 'Fri–Sun'],
  [[1, 3, 5], 'Mon, Wed, Fri'],
  [[0, 1, 2, 3, 4, 5, 6], 'every day'],
  [[], 'no days'],
])('sums up the days %o as %s', (daysOfWeek, text) => {
  const hours = { startTime: '09:00', endTime: '17:00', daysOfWeek };
  expect(hoursSummary(hours)).toBe(`09:00–17:00, ${text}`);
});

it('offers the stored time to keep activity, and knows a shorter one', () => {
  expect(retentionChoices(45).map(({ value }) => value)).toEqual([
    7, 14, 30, 45, 60, 90, 180, 365, 0,
  ]);
  expect([isShorter(365, 0), isShorter(60, 30), isShorter(0, 30), isShorter(7, 30)]).toEqual([
    true,
    false,
    false,
    true,
  ]);
});
