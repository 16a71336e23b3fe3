import type {
  SettingsChange,
  SettingsPatch,
  ShortcutSettings,
  ShortcutStatus,
  ThemeSetting,
} from '../settings/records';
import type {
  AppFlags,
  AppMode,
  AppSelection,
  Outcome,
  PowerProfile,
  RelaunchResult,
} from '../shell/records';
import type { TimeAssistantStatus } from '../time-assistant/records/capture';
import { endingEvent, event, message, request, typed } from './operation';

/** Settings that were changed, the app mode and the app's own state. */
export const appState = {
  /** Three names begin with "on" and yet send: a page tells that it changed something. */
  onSettingsChanged: message('settings-changed', typed<(change: SettingsChange) => void>()),
  onShortcutsChanged: message(
    'settings-shortcuts-changed',
    typed<(shortcuts?: Partial<ShortcutSettings>) => void>(),
  ),
  /** The keys of the shortcuts reach the page meanwhile. */
  recordShortcut: message('settings-shortcut-recording', typed<(isRecording: boolean) => void>()),
  onThemeChanged: message('settings-theme-changed', typed<(theme: ThemeSetting) => void>()),
  onSettingsUpdated: event('settings-updated', typed<SettingsChange>()),
  settingsPendingEdits: message('settings-pending-edits', typed<(edits: SettingsPatch) => void>()),
  getShortcutStatus: request('get-shortcut-status', typed<() => ShortcutStatus>()),
  onShortcutStatus: endingEvent('shortcut-status', typed<ShortcutStatus>()),
  /** Seconds. */
  getIdleTime: request('get-idle-time', typed<() => number>()),
  getPowerProfile: request('get-power-profile', typed<() => PowerProfile | null>()),
  onPowerProfileChanged: event('power-profile-changed', typed<PowerProfile>()),
  getAppFlags: request('get-app-flags', typed<() => AppFlags>()),
  /** Both take effect at the next launch. */
  setAppMode: request('set-app-mode', typed<(mode: AppMode) => Outcome>()),
  setAppSelection: request('set-app-selection', typed<(apps: AppSelection) => Outcome>()),
  relaunchApp: request('app-relaunch', typed<() => RelaunchResult>()),
  onTimeAssistantStatusChanged: event(
    'time-assistant-status-changed',
    typed<TimeAssistantStatus>(),
  ),
};
