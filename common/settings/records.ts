import type { LogLevel } from '../logging/records';
import type { AppMode } from '../shell/records';

/** Weekdays count from 0, Sunday, to 6, Saturday. */
export interface WorkingHours {
  /** "HH:MM", local time. */
  startTime: string;
  /** "HH:MM", after `startTime` on the same day. */
  endTime: string;
  daysOfWeek: number[];
}

export interface ReminderSettings extends WorkingHours {
  intervalMinutes: number;
  nothingTrackedEnabled: boolean;
  nothingTrackedAfterMinutes: number;
}

/** Recording hours of older versions; `WorkingHours` took their place. */
export interface TrackingSchedule extends WorkingHours {
  enabled: boolean;
}

/** Tells the user that reminders and recording now share hours that differed before. */
export interface WorkingHoursNotice {
  used: WorkingHours;
  replaced: WorkingHours;
}

export interface NotifySettings {
  delete: boolean;
  idle: boolean;
  long: boolean;
  start: boolean;
}

export type TimerListColumnName =
  'name' | 'project' | 'tasklist' | 'task' | 'company' | 'estimate' | 'startTime' | 'time';

export interface TimerListColumn {
  name: TimerListColumnName;
  text: string;
  visible: boolean;
  sortable: boolean;
  resizable: boolean;
}

export interface WindowBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type ThemeSetting = 'light' | 'dark' | 'auto' | 'system';
export type ExternalLinkTarget = 'browser' | 'tab';
export type BadgeSource = 'inbox' | 'notifications' | 'none';
export type TabNameOrder = 'project-first' | 'page-first';

export interface ShortcutSettings {
  quickLogTimeShortcutEnabled: boolean;
  quickLogTimeShortcut: string;
  quickAddTaskShortcutEnabled: boolean;
  quickAddTaskShortcut: string;
  notepadShortcutEnabled: boolean;
  notepadShortcut: string;
  showTimerWindowShortcutEnabled: boolean;
  showTimerWindowShortcut: string;
}

/** The settings that pages hold, each with a default. */
export interface PageSettings extends ShortcutSettings {
  startOnLaunch: boolean;
  theme: ThemeSetting;
  hideChangelog: boolean;
  enableDevTools: boolean;
  logLevels: LogLevel[];
  lastSelectedAccountUuid: string | null;

  starredOnly: boolean;
  resetTimer: boolean;
  markComplete: boolean;
  stayOnTop: boolean;
  pauseOnIdle: boolean;
  /** Minutes. */
  idleTime: number;
  removeDeleted: boolean;
  removeCompleted: boolean;
  onlyRemoveEmpty: boolean;
  allowNotifications: boolean;
  /** 0 to 1. */
  volume: number;
  notify: NotifySettings;
  reminders: ReminderSettings;
  workingHours: WorkingHours;
  workingHoursNotice: WorkingHoursNotice | null;
  dailyTargetHours: number;
  lastSelectedTimerId: string | null;

  showTotal: boolean;
  showTimerTotals: boolean;
  blinkTimer: boolean;
  showTrayTime: boolean;
  scrollLongTimerNamesCompact: boolean;
  scrollLongTimerNamesFull: boolean;
  compactMode: boolean;
  columns: TimerListColumn[];
  windowBounds: WindowBounds | null;
  windowMaximized: boolean;
  /** Id of the display that the window was on. */
  windowDisplay: number | null;

  quickAddTaskType: 'personal' | 'project';
  quickAddCreateAnother: boolean;

  askWhereToSaveDownloads: boolean;
  externalLinkTarget: ExternalLinkTarget;
  dockBadgeCount: BadgeSource;
  tabNameOrder: TabNameOrder;
  webViewWindowBounds: WindowBounds | null;
  webViewWindowMaximized: boolean;
  webViewWindowDisplay: number | null;

  aiFeaturesEnabled: boolean;
  aiNotepadNoticeAccepted: boolean;

  documentEditorUploadMode: 'auto' | 'manual';
  /** Seconds: 0, 30, 120, 300 or 600. */
  documentEditorUploadDelay: number;
  documentEditorKeepCopies: boolean;
  documentEditorMarkDownloads: boolean;
  documentEditorNotifications: boolean;
  /** Empty for the default folder. */
  documentEditorFolder: string;

  timeAssistantEnabled: boolean;
  timeAssistantExcludedApps: string[];
  /** Seconds. */
  timeAssistantMinDuration: number;
  timeAssistantTrackingSchedule: TrackingSchedule;
  timeAssistantRetentionDays: number;
  /** Seconds. */
  timeAssistantIdleTimeout: number;
  timeAssistantPrivateApps: string[];
  timeAssistantMuteLoggedWorkblocks: boolean;
  timeAssistantGridView: boolean;
  timeAssistantBlockedApps: string[];
  timeAssistantBlockedSites: string[];
  timeAssistantSkipPrivateWindows: boolean;
  /** Minutes; 0 doesn't round. */
  roundTimeToNearest: number;
}

/** The settings that only the main process reads and writes. */
export interface MainSettings {
  /** For the next launch. */
  appMode: AppMode;
  /** True while a start is under way; a start that finds it true falls back to mode "both". */
  appModeBootPending: boolean;
  /** Absent counts as on. */
  documentEditorEnabled: boolean;
  documentEditorOldAppNoticeShown: boolean;
  documentEditorDeferToOldApp: boolean;
  perfTabEvictionEnabled: boolean;
  logLevelsMigratedToInfo: boolean;
  devToolsDefaultMigrated: boolean;
}

export type SettingsFields = PageSettings & MainSettings;

/** The one settings document. Older documents lack newer keys, so every key may be absent. */
export interface SettingsRecord extends Partial<SettingsFields> {
  _id: string;
  type?: 'settings';
  /** Older versions had one switch for both windows. */
  scrollLongTimerNames?: boolean;
}

/** Changed settings by key; a dotted key sets one field below it, as in "notify.start". */
export type SettingsPatch = Partial<SettingsFields> & Record<`${string}.${string}`, unknown>;

export type SettingsSave = SettingsPatch & { _id: string };

export interface SettingsChange {
  changedKeys: string[];
}

export type ShortcutName = 'quickLogTime' | 'quickAddTask' | 'notepad' | 'showTimerWindow';

/** Empty before the first registration. With a "written" one the keyboard writes a letter or sign. */
export type ShortcutStatus = Partial<
  Record<ShortcutName, 'registered' | 'failed' | 'written' | 'off'>
>;
