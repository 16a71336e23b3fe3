import type { SettingsRecord } from '@common/settings/records';
import { expect, it } from 'vitest';
import { planSettingsApply, type SettingsApplyPlan } from './apply-plan';

it.each<{ changed: string[]; stored?: Partial<SettingsRecord>; plan: SettingsApplyPlan }>([
  { changed: ['volume'], stored: { volume: 1 }, plan: {} },
  { changed: ['logLevels', 'enableDevTools'], plan: {} },
  {
    changed: ['enableDevTools', 'dockBadgeCount'],
    stored: { enableDevTools: false, dockBadgeCount: 'none', externalLinkTarget: 'tab' },
    plan: { enableDevTools: false, dockBadgeCount: 'none' },
  },
  { changed: ['stayOnTop'], stored: { stayOnTop: true }, plan: { stayOnTop: true, tray: true } },
  { changed: ['stayOnTop'], stored: { stayOnTop: false, compactMode: true }, plan: { tray: true } },
  {
    changed: ['workingHours'],
    plan: { timeAssistant: { retentionChanged: false, enabledChanged: false } },
  },
  {
    changed: ['timeAssistantMinDuration', 'timeAssistantRetentionDays'],
    stored: { timeAssistantMinDuration: 60, timeAssistantIdleTimeout: 300 },
    plan: {
      timeAssistant: {
        retentionChanged: true,
        enabledChanged: false,
        pipelineConfig: { minSessionDurationMs: 60_000 },
      },
    },
  },
  { changed: ['documentEditorEnabled'], plan: {} },
  { changed: ['documentEditorFolder'], plan: { documentEditor: true } },
  {
    changed: ['notepadShortcut'],
    stored: { notepadShortcut: 'Ctrl+N', quickLogTimeShortcutEnabled: false },
    plan: {
      tray: true,
      shortcuts: { notepadShortcut: 'Ctrl+N', quickLogTimeShortcutEnabled: false },
    },
  },
])('a change of $changed with $stored', ({ changed, stored, plan }) => {
  expect(planSettingsApply({ _id: 's', ...stored }, changed)).toEqual(plan);
});
