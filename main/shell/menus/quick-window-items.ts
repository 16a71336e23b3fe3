import type { ShortcutSettings } from '@common/settings/records';
import type { MenuItems } from '@main/shared/menus/menu-groups';
import { writesSign } from './alt-gr-signs';

interface QuickWindowOpeners {
  showQuickLogTime: () => void;
  showQuickAddTask: () => void;
  showNotepad: () => void;
}

/** The quick windows that are switched on, each with its shortcut. */
export function buildQuickWindowItems(
  shortcuts: ShortcutSettings,
  { showQuickLogTime, showQuickAddTask, showNotepad }: QuickWindowOpeners,
): MenuItems {
  const windows = [
    {
      isOn: shortcuts.quickLogTimeShortcutEnabled,
      label: 'Quick Log Time',
      accelerator: shortcuts.quickLogTimeShortcut,
      open: showQuickLogTime,
    },
    {
      isOn: shortcuts.quickAddTaskShortcutEnabled,
      label: 'Quick Add Task',
      accelerator: shortcuts.quickAddTaskShortcut,
      open: showQuickAddTask,
    },
    {
      isOn: shortcuts.notepadShortcutEnabled,
      label: 'Notepad',
      accelerator: shortcuts.notepadShortcut,
      open: showNotepad,
    },
  ];
  return windows
    .filter(({ isOn }) => isOn)
    .map(({ label, accelerator, open }) => ({
      label,
      ...(accelerator && !writesSign(accelerator) && { accelerator }),
      click: () => open(),
    }));
}
