import {
  DEFAULT_REMINDER_SETTINGS,
  DEFAULT_WORKING_HOURS,
  LEGACY_TRACKING_SCHEDULE_DEFAULTS,
  normalizeReminderSettings,
  workingHoursOf,
} from '../timers/working-hours';
import { isRecord } from '../values/is-record';
import {
  badgeSourceOf,
  DEFAULT_BADGE_SOURCE,
  DEFAULT_TAB_NAME_ORDER,
  tabNameOrderOf,
} from './choices';
import { documentEditorSettingsOf, DEFAULT_UPLOAD_DELAY_SECONDS } from './document-editor';
import type { PageSettings, SettingsRecord } from './records';
import { DEFAULT_SHORTCUT_SETTINGS } from './shortcuts';
import { DEFAULT_TIMER_COLUMNS, normalizeTimerColumns } from './timer-columns';

/** What a page holds before anything is stored, and for every key that a document lacks. */
const DEFAULTS: Readonly<PageSettings> = {
  startOnLaunch: false,
  theme: 'auto',
  hideChangelog: false,
  enableDevTools: false,
  logLevels: ['INFO', 'WARN', 'ERROR'],
  lastSelectedAccountUuid: null,

  starredOnly: false,
  resetTimer: false,
  markComplete: false,
  stayOnTop: false,
  pauseOnIdle: false,
  idleTime: 15,
  removeDeleted: false,
  removeCompleted: false,
  onlyRemoveEmpty: true,
  allowNotifications: true,
  volume: 0.5,
  notify: { delete: true, idle: true, long: true, start: true },
  reminders: DEFAULT_REMINDER_SETTINGS,
  workingHours: DEFAULT_WORKING_HOURS,
  workingHoursNotice: null,
  dailyTargetHours: 7.5,
  lastSelectedTimerId: null,

  showTotal: true,
  showTimerTotals: true,
  blinkTimer: true,
  showTrayTime: false,
  scrollLongTimerNamesCompact: true,
  scrollLongTimerNamesFull: true,
  compactMode: false,
  columns: [...DEFAULT_TIMER_COLUMNS],
  windowBounds: null,
  windowMaximized: false,
  windowDisplay: null,

  ...DEFAULT_SHORTCUT_SETTINGS,

  quickAddTaskType: 'personal',
  quickAddCreateAnother: false,

  askWhereToSaveDownloads: false,
  externalLinkTarget: 'browser',
  dockBadgeCount: DEFAULT_BADGE_SOURCE,
  tabNameOrder: DEFAULT_TAB_NAME_ORDER,
  webViewWindowBounds: null,
  webViewWindowMaximized: false,
  webViewWindowDisplay: null,

  aiFeaturesEnabled: true,
  aiNotepadNoticeAccepted: false,

  documentEditorUploadMode: 'auto',
  documentEditorUploadDelay: DEFAULT_UPLOAD_DELAY_SECONDS,
  documentEditorKeepCopies: false,
  documentEditorMarkDownloads: false,
  documentEditorNotifications: true,
  documentEditorFolder: '',

  timeAssistantEnabled: false,
  timeAssistantExcludedApps: [],
  timeAssistantMinDuration: 10,
  timeAssistantTrackingSchedule: { enabled: false, ...LEGACY_TRACKING_SCHEDULE_DEFAULTS },
  timeAssistantRetentionDays: 30,
  timeAssistantIdleTimeout: 90,
  timeAssistantPrivateApps: [],
  timeAssistantMuteLoggedWorkblocks: true,
  timeAssistantGridView: false,
  timeAssistantBlockedApps: [],
  timeAssistantBlockedSites: [],
  timeAssistantSkipPrivateWindows: false,
  roundTimeToNearest: 0,
};

/**
 * Leaves out what is of another kind than belongs there, as a file edited by hand can hold it: whoever
 * reads it would fail at every start. Numbers may be texts: what reads them understands those.
 */
export function withoutMisfits(stored: SettingsRecord): SettingsRecord {
  const defaults: Record<string, unknown> = { ...DEFAULTS };
  const fitting = Object.entries(stored)
    .filter(([key, value]) => fits(value, defaults[key]))
    .map(([key, value]) => [key, withoutStrangers(value, defaults[key])] as const);
  // Every field of the settings but those that identify the document may be missing.
  return Object.fromEntries(fitting) as unknown as SettingsRecord;
}

function fits(value: unknown, expected: unknown): boolean {
  if (value == null || expected == null) return true;
  if (typeof expected === 'string') return typeof value === 'string';
  return Array.isArray(value) === Array.isArray(expected) && isRecord(value) === isRecord(expected);
}

/** A list without the values among it that are none of its kind; most are lists of texts. */
function withoutStrangers(value: unknown, expected: unknown): unknown {
  if (!Array.isArray(value) || !Array.isArray(expected)) return value;
  const kind = typeof (expected[0] ?? '');
  return value.filter((item) => item !== null && typeof item === kind);
}

export function defaultPageSettings(): PageSettings {
  return structuredClone(DEFAULTS);
}

/**
 * What a page makes of the stored document. Columns and notification switches stay as the page has
 * them when the document holds none.
 */
export function pageSettingsOf(stored: SettingsRecord, current: PageSettings): PageSettings {
  const documentEditor = documentEditorSettingsOf(stored);
  const { compact, full } = scrolledTimerNames(stored);
  return {
    ...storedOrDefault(stored),
    theme: stored.theme ?? 'light',
    notify: stored.notify
      ? { ...DEFAULTS.notify, ...withoutMissing(stored.notify) }
      : current.notify,
    reminders: normalizeReminderSettings(stored.reminders),
    workingHours: workingHoursOf(stored),
    workingHoursNotice: stored.workingHoursNotice?.used ? stored.workingHoursNotice : null,
    scrollLongTimerNamesCompact: compact || full,
    scrollLongTimerNamesFull: compact || full,
    columns: Array.isArray(stored.columns)
      ? normalizeTimerColumns(stored.columns)
      : current.columns,
    quickAddCreateAnother: stored.quickAddCreateAnother === true,
    externalLinkTarget: stored.externalLinkTarget === 'tab' ? 'tab' : 'browser',
    dockBadgeCount: badgeSourceOf(stored.dockBadgeCount),
    tabNameOrder: tabNameOrderOf(stored.tabNameOrder),
    aiFeaturesEnabled: stored.aiFeaturesEnabled !== false,
    aiNotepadNoticeAccepted: stored.aiNotepadNoticeAccepted === true,
    documentEditorUploadMode: documentEditor.uploadMode,
    documentEditorUploadDelay: documentEditor.uploadDelaySeconds,
    documentEditorKeepCopies: documentEditor.keepCopies,
    documentEditorMarkDownloads: documentEditor.markDownloads,
    documentEditorNotifications: documentEditor.notifications,
    documentEditorFolder: documentEditor.folder,
    timeAssistantGridView: stored.timeAssistantGridView === true,
    timeAssistantBlockedApps: listOf(stored.timeAssistantBlockedApps),
    timeAssistantBlockedSites: listOf(stored.timeAssistantBlockedSites),
    timeAssistantSkipPrivateWindows: stored.timeAssistantSkipPrivateWindows === true,
  };
}

function storedOrDefault(stored: SettingsRecord): PageSettings {
  const keys = new Set(Object.keys(DEFAULTS));
  const known = Object.entries(withoutMissing(stored)).filter(([key]) => keys.has(key));
  return { ...defaultPageSettings(), ...Object.fromEntries(known) };
}

function withoutMissing<Fields extends object>(fields: Fields): Partial<Fields> {
  const present = Object.entries(fields).filter(([, value]) => value != null);
  return Object.fromEntries(present) as Partial<Fields>;
}

/** Older versions had one switch for both windows; since then both always say the same. */
function scrolledTimerNames(stored: SettingsRecord): { compact: boolean; full: boolean } {
  const both = stored.scrollLongTimerNames ?? true;
  return {
    compact: (stored.scrollLongTimerNamesCompact ?? both) === true,
    full: (stored.scrollLongTimerNamesFull ?? both) === true,
  };
}

function listOf(value: string[] | undefined): string[] {
  return Array.isArray(value) ? value : [];
}
