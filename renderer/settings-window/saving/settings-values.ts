import { SHORTCUT_KEYS } from '@common/settings/shortcuts';
import type { useSettingsStore } from '@shared/settings/settings-store';
import { toPlain } from '@shared/page/to-plain';

type SettingsStore = ReturnType<typeof useSettingsStore>;

export const SETTINGS_FIELDS = [
  'showTotal',
  'showTimerTotals',
  'dailyTargetHours',
  'blinkTimer',
  'scrollTimerNames',
  'showTrayTime',
  'hideChangelog',
  'enableDevTools',
  'stayOnTop',
  'theme',
  'starredOnly',
  'resetTimer',
  'markComplete',
  'pauseOnIdle',
  'idleTime',
  'removeDeleted',
  'removeCompleted',
  'onlyRemoveEmpty',
  'roundTimeToNearest',
  'startOnLaunch',
  'allowNotifications',
  'volume',
  'notifyDelete',
  'notifyIdle',
  'notifyLong',
  'notifyStart',
  'reminders',
  'workingHours',
  'logLevels',
  ...SHORTCUT_KEYS,
  'askWhereToSaveDownloads',
  'externalLinkTarget',
  'dockBadgeCount',
  'tabNameOrder',
  'aiFeaturesEnabled',
  'timeAssistantEnabled',
  'timeAssistantExcludedApps',
  'timeAssistantTrackingSchedule',
  'timeAssistantRetentionDays',
  'timeAssistantIdleTimeout',
  'timeAssistantPrivateApps',
  'timeAssistantMuteLoggedWorkblocks',
  'timeAssistantGridView',
  'timeAssistantBlockedApps',
  'timeAssistantBlockedSites',
  'timeAssistantSkipPrivateWindows',
  'documentEditorUploadMode',
  'documentEditorUploadDelay',
  'documentEditorKeepCopies',
  'documentEditorMarkDownloads',
  'documentEditorNotifications',
  'documentEditorFolder',
] as const;

export type SettingsField = (typeof SETTINGS_FIELDS)[number];
type StoredField = Exclude<SettingsField, 'scrollTimerNames'>;
type TypedField =
  'dailyTargetHours' | 'idleTime' | 'timeAssistantIdleTimeout' | 'roundTimeToNearest';

/** The settings as the window's panels edit them. */
export type SettingsValues = Pick<SettingsStore, Exclude<StoredField, TypedField>> &
  // An emptied number field holds no number.
  Record<TypedField, number | ''> & {
    /** One switch for the compact Timer and the full one. */
    scrollTimerNames: boolean;
  };

/** A copy of what the store holds now. */
export function settingsValuesOf(store: SettingsStore): SettingsValues {
  const { scrollLongTimerNamesCompact, scrollLongTimerNamesFull } = store;
  const { timeAssistantTrackingSchedule: schedule } = store;
  const own = {
    scrollTimerNames: scrollLongTimerNamesCompact || scrollLongTimerNamesFull,
    timeAssistantTrackingSchedule: { ...schedule, enabled: schedule.enabled === true },
  };
  const held: Record<string, unknown> = { ...store.$state, ...own };
  const fields = SETTINGS_FIELDS.map((field) => [field, toPlain(held[field])]);
  // Built from a list of its own fields, which `fromEntries` can't tell.
  return Object.fromEntries(fields) as SettingsValues;
}
