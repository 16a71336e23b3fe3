import { touches } from '@common/settings/patch';
import type { SettingsRecord, ShortcutSettings } from '@common/settings/records';
import { SHORTCUT_KEYS } from '@common/settings/shortcuts';
import type { Tuning } from '@main/time-assistant/tuning';

const TRAY_KEYS = ['showTrayTime', 'stayOnTop', ...SHORTCUT_KEYS] as const;

/** Settings that the tabbed window takes over as they are. */
const TAB_WINDOW_KEYS = [
  'externalLinkTarget',
  'askWhereToSaveDownloads',
  'enableDevTools',
  'dockBadgeCount',
] as const;

type TabWindowSettings = Pick<SettingsRecord, (typeof TAB_WINDOW_KEYS)[number]>;

/** What has to follow a change of settings. */
export interface SettingsApplyPlan extends TabWindowSettings {
  logLevels?: SettingsRecord['logLevels'];
  stayOnTop?: boolean;
  timeAssistant?: {
    retentionChanged: boolean;
    enabledChanged: boolean;
    pipelineConfig?: Partial<Tuning>;
  };
  tray?: true;
  documentEditor?: true;
  shortcuts?: Partial<ShortcutSettings>;
}

export function planSettingsApply(
  settings: SettingsRecord,
  changedKeys: readonly string[],
): SettingsApplyPlan {
  const changed = (key: keyof SettingsRecord): boolean => touches(changedKeys, key);
  const changedAndStored = (key: keyof SettingsRecord): boolean =>
    changed(key) && settings[key] !== undefined;
  const timeAssistantChanged =
    changed('workingHours') || changedKeys.some((key) => key.startsWith('timeAssistant'));

  return {
    ...(changedAndStored('logLevels') && { logLevels: settings.logLevels }),
    // The small window stays on top whatever the setting says.
    ...(changedAndStored('stayOnTop') &&
      settings.compactMode !== true && { stayOnTop: settings.stayOnTop === true }),
    ...pick(settings, TAB_WINDOW_KEYS.filter(changedAndStored)),
    ...(timeAssistantChanged && {
      timeAssistant: {
        retentionChanged: changed('timeAssistantRetentionDays'),
        enabledChanged: changed('timeAssistantEnabled'),
        ...pipelineConfig(settings, changedAndStored),
      },
    }),
    ...(TRAY_KEYS.some(changed) && { tray: true }),
    ...(changedKeys.some(isDocumentEditorKey) && { documentEditor: true }),
    ...(SHORTCUT_KEYS.some(changed) && { shortcuts: pick(settings, SHORTCUT_KEYS) }),
  };
}

/** The switch itself waits for the next launch. */
const isDocumentEditorKey = (key: string): boolean =>
  key.startsWith('documentEditor') && key !== 'documentEditorEnabled';

function pipelineConfig(
  { timeAssistantMinDuration: minDuration, timeAssistantIdleTimeout: idleTimeout }: SettingsRecord,
  changedAndStored: (key: keyof SettingsRecord) => boolean,
): { pipelineConfig?: Partial<Tuning> } {
  const thresholds: Partial<Tuning> = {};
  if (minDuration !== undefined && changedAndStored('timeAssistantMinDuration')) {
    thresholds.minSessionDurationMs = minDuration * 1000;
  }
  if (idleTimeout !== undefined && changedAndStored('timeAssistantIdleTimeout')) {
    thresholds.softIdleThresholdMs = idleTimeout * 1000;
  }
  return Object.keys(thresholds).length > 0 ? { pipelineConfig: thresholds } : {};
}

function pick<Fields extends object, Key extends keyof Fields>(
  fields: Fields,
  keys: readonly Key[],
): Partial<Pick<Fields, Key>> {
  const picked: Partial<Pick<Fields, Key>> = {};
  for (const key of keys) picked[key] = fields[key];
  return picked;
}
