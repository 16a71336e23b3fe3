import type { MenuItems } from '@main/shared/menus/menu-groups';

/** What the key of the item was before it could be chosen. */
const LEGACY_SHOW_TIMER_ACCELERATOR = 'CommandOrControl+Alt+M';

interface ShowTimerOptions {
  hasTimerWindow: boolean;
  isMac: boolean;
  /** The accelerator that is registered for the whole system. */
  configured: string | undefined;
  toggleTimer: () => void;
  showTimerFromShortcut: () => void;
}

/** The Timer window's items at the head of a View menu. */
export function buildShowTimerItems({
  hasTimerWindow,
  isMac,
  configured,
  toggleTimer,
  showTimerFromShortcut,
}: ShowTimerOptions): MenuItems {
  if (!hasTimerWindow) return [];
  const showTimer: MenuItems[number] = { label: 'Show Timer', click: toggleTimer };
  if (configured) {
    showTimer.accelerator = configured;
    // macOS gives the menu the key before the system-wide shortcut.
    if (isMac) showTimer.click = showTimerFromShortcut;
    else showTimer.registerAccelerator = false;
  }
  const items = [showTimer];
  if (!sameAccelerator(configured, LEGACY_SHOW_TIMER_ACCELERATOR)) {
    items.push({
      label: 'Show Timer (Legacy Shortcut)',
      accelerator: LEGACY_SHOW_TIMER_ACCELERATOR,
      visible: false,
      acceleratorWorksWhenHidden: true,
      click: toggleTimer,
    });
  }
  return [...items, { type: 'separator' }];
}

const COMMAND_OR_CONTROL = /^(commandorcontrol|cmdorctrl|control|ctrl|command|cmd)$/;

/** Whether both name the same keys, however they are written. */
export function sameAccelerator(a: string | undefined, b: string | undefined): boolean {
  return Boolean(a && b) && keysOf(a) === keysOf(b);
}

function keysOf(accelerator = ''): string {
  const keys = accelerator.toLowerCase().split('+');
  return [...new Set(keys.map((key) => key.replace(COMMAND_OR_CONTROL, 'primary')))].sort().join();
}
