import type { ShortcutSettings } from './records';

export const DEFAULT_SHORTCUTS = {
  QUICK_LOG_TIME: 'CommandOrControl+Alt+L',
  QUICK_ADD_TASK: 'CommandOrControl+Alt+T',
  NOTEPAD: 'CommandOrControl+Alt+N',
  SHOW_TIMER_WINDOW: 'CommandOrControl+Alt+S',
} as const;

export const SHORTCUT_KEYS = [
  'quickLogTimeShortcutEnabled',
  'quickLogTimeShortcut',
  'quickAddTaskShortcutEnabled',
  'quickAddTaskShortcut',
  'notepadShortcutEnabled',
  'notepadShortcut',
  'showTimerWindowShortcutEnabled',
  'showTimerWindowShortcut',
] as const satisfies (keyof ShortcutSettings)[];

export const DEFAULT_SHORTCUT_SETTINGS: Readonly<ShortcutSettings> = {
  quickLogTimeShortcutEnabled: true,
  quickLogTimeShortcut: DEFAULT_SHORTCUTS.QUICK_LOG_TIME,
  quickAddTaskShortcutEnabled: true,
  quickAddTaskShortcut: DEFAULT_SHORTCUTS.QUICK_ADD_TASK,
  notepadShortcutEnabled: true,
  notepadShortcut: DEFAULT_SHORTCUTS.NOTEPAD,
  showTimerWindowShortcutEnabled: true,
  showTimerWindowShortcut: DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW,
};
