import type { ShortcutSettings } from '@common/settings/records';
import { DEFAULT_SHORTCUT_SETTINGS } from '@common/settings/shortcuts';

interface Completion {
  /** An empty text takes its default as well, as at every start. */
  fillEmpty?: boolean;
}

/** The eight shortcut settings, missing ones with their defaults. */
export function completeShortcuts(
  settings: Partial<ShortcutSettings> | null | undefined,
  { fillEmpty = false }: Completion = {},
): ShortcutSettings {
  const defaults = DEFAULT_SHORTCUT_SETTINGS;
  const text = (key: ShortcutTextKey): string => {
    const stored = settings?.[key] ?? defaults[key];
    return fillEmpty && stored === '' ? defaults[key] : stored;
  };
  const isOn = (key: ShortcutSwitchKey): boolean => settings?.[key] ?? defaults[key];
  return {
    quickLogTimeShortcutEnabled: isOn('quickLogTimeShortcutEnabled'),
    quickLogTimeShortcut: text('quickLogTimeShortcut'),
    quickAddTaskShortcutEnabled: isOn('quickAddTaskShortcutEnabled'),
    quickAddTaskShortcut: text('quickAddTaskShortcut'),
    notepadShortcutEnabled: isOn('notepadShortcutEnabled'),
    notepadShortcut: text('notepadShortcut'),
    showTimerWindowShortcutEnabled: isOn('showTimerWindowShortcutEnabled'),
    showTimerWindowShortcut: text('showTimerWindowShortcut'),
  };
}

type ShortcutSwitchKey = Extract<keyof ShortcutSettings, `${string}Enabled`>;
type ShortcutTextKey = Exclude<keyof ShortcutSettings, ShortcutSwitchKey>;
