import { formatAccelerator, MAC_QUIT_ACCELERATOR, TAB_SHORTCUTS } from '@common/tabs/tab-keys';
import type { TabMenuItem } from '@common/tabs/records';
import type { OptionsMenuContext } from '../context';

export interface OptionsMenuInputs {
  context: Pick<OptionsMenuContext, 'capabilities' | 'timerVisible' | 'shortcuts'>;
  isMac: boolean;
  /** The active tab's page is loaded. */
  hasActiveTab: boolean;
  zoomPercent: number;
}

/** The menu behind the strip's options button. */
export function buildOptionsMenuItems(inputs: OptionsMenuInputs): TabMenuItem[] {
  const { isMac, hasActiveTab, zoomPercent } = inputs;
  const { capabilities, timerVisible, shortcuts } = inputs.context;

  function item(id: string, label: string, accelerator?: string): TabMenuItem {
    const shortcut = formatAccelerator(accelerator, isMac);
    return { id, label, icon: id, ...(shortcut ? { shortcut } : {}) };
  }
  const timer = timerVisible
    ? item('hide-timer', 'Hide Timer', shortcuts.showTimerWindow)
    : item('show-timer', 'Show Timer', shortcuts.showTimerWindow);
  const zoom: TabMenuItem = { ...item('zoom', 'Zoom'), kind: 'zoom', zoomPercent };
  const ofPage = [
    item('copy-link', 'Copy link'),
    item('find', 'Find in page', TAB_SHORTCUTS.find),
    zoom,
    item('print', 'Print', TAB_SHORTCUTS.print),
  ];

  return separated([
    [
      ...(capabilities.timerWindow ? [{ ...timer, icon: 'timer' }] : []),
      ...(capabilities.timeAssistant ? [item('time-assistant', 'Time Assistant')] : []),
      item('notepad', 'Notepad', shortcuts.notepad),
      item('quick-add-task', 'Quick add task', shortcuts.quickAddTask),
      item('quick-log-time', 'Quick log time', shortcuts.quickLogTime),
      item('command-palette', 'Command palette', TAB_SHORTCUTS.commandPalette),
    ],
    hasActiveTab ? ofPage : ofPage.map((row) => ({ ...row, disabled: true })),
    [item('manage-accounts', 'Manage accounts…')],
    [
      item('settings', 'Settings'),
      item('send-feedback', 'Send feedback…'),
      item('help', 'Help'),
      item('quit', 'Quit', isMac ? MAC_QUIT_ACCELERATOR : undefined),
    ],
  ]);
}

function separated(groups: TabMenuItem[][]): TabMenuItem[] {
  return groups.flatMap((group, place) =>
    group.map((item, index) =>
      place > 0 && index === 0 ? { ...item, separatorBefore: true } : item,
    ),
  );
}
