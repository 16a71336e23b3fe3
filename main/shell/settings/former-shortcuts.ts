import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';

/** What the defaults were, by settings key: stored ones are moved to the new defaults. */
export const LEGACY_DEFAULT_SHORTCUTS = {
  quickLogTimeShortcut: {
    from: 'CommandOrControl+Shift+L',
    to: DEFAULT_SHORTCUTS.QUICK_LOG_TIME,
  },
  quickAddTaskShortcut: {
    from: 'CommandOrControl+Shift+T',
    to: DEFAULT_SHORTCUTS.QUICK_ADD_TASK,
  },
  notepadShortcut: { from: 'CommandOrControl+Shift+N', to: DEFAULT_SHORTCUTS.NOTEPAD },
  showTimerWindowShortcut: {
    from: 'CommandOrControl+Shift+S',
    to: DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW,
  },
} as const;
