import type { AccountRecord } from '@common/accounts/records';
import { DEFAULT_SHORTCUT_SETTINGS } from '@common/settings/shortcuts';
import type { AppMode } from '@common/shell/records';
import { pauseState } from '@common/time-assistant/pause';
import { runControl } from '@dev/desktop/controls';
import { Menu } from 'electron';
import { expect, it, vi } from 'vitest';
import { capabilitiesFor } from '../app-mode/app-mode';
import { buildAccountItems } from '@main/shared/menus/account-items';
import { applicationMenuTemplate } from './application-menu';
import type { MenuItems } from '@main/shared/menus/menu-groups';
import { buildShowTimerItems, sameAccelerator } from './show-timer-items';
import { trayMenuTemplate, truncateTimerName, type TrayMenuState } from './tray-menu';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

/** The visible labels, a line for each separator; what is disabled or checked says so. */
function read(items: MenuItems): string[] {
  return Menu.buildFromTemplate(items).items.flatMap((item) => {
    if (item.type === 'separator') return ['-'];
    if (!item.visible) return [];
    const marks = `${item.checked ? ' (on)' : ''}${item.enabled ? '' : ' (off)'}`;
    return [`${item.label}${marks}`];
  });
}

const quickWindows = ['Quick Log Time', 'Quick Add Task', 'Notepad'];
const ends = (quit: string) => ['Send Feedback…', 'Report a Problem…', quit];

function trayMenu(mode: AppMode, state: Partial<TrayMenuState> = {}, isMac = false): MenuItems {
  const shown: TrayMenuState = {
    capabilities: capabilitiesFor(mode),
    isTimerVisible: false,
    currentTimer: null,
    stayOnTop: false,
    shortcuts: DEFAULT_SHORTCUT_SETTINGS,
    accounts: [],
    currentAccountUuid: null,
    timeAssistant: pauseState(),
    ...state,
  };
  const noActions = {} as Parameters<typeof trayMenuTemplate>[1];
  const noControls = {} as Parameters<typeof trayMenuTemplate>[2];
  return trayMenuTemplate(shown, noActions, noControls, { isMac });
}

const timerItems = (toggle: string, current: string, logTime: string) => [
  toggle,
  '-',
  current,
  '-',
  'Keep Timer on Top',
  '-',
  'Add Timer',
  logTime,
  '-',
];

it.each<{ mode: AppMode; isMac?: boolean; state?: Partial<TrayMenuState>; menu: string[] }>([
  {
    mode: 'both',
    menu: [
      ...['Show Lumivane', '-'],
      ...timerItems('Show Timer', 'No Timer Selected (off)', 'Log Time (off)'),
      ...['Settings', 'Time Assistant', 'Accounts', '-', ...quickWindows, '-', ...ends('Exit')],
    ],
  },
  {
    mode: 'timer',
    isMac: true,
    state: { currentTimer: { _id: '1', name: 'A', active: true }, isTimerVisible: true },
    menu: [
      ...timerItems('Hide Timer', 'Pause Timer', 'Log Time'),
      ...['Settings', 'Accounts', '-', ...quickWindows, '-', ...ends('Quit')],
    ],
  },
  {
    mode: 'doceditor',
    state: { shortcuts: { ...DEFAULT_SHORTCUT_SETTINGS, quickAddTaskShortcutEnabled: false } },
    menu: [
      ...['Document Editor', '-', 'Settings', 'Accounts', '-'],
      ...['Quick Log Time', 'Notepad', '-', ...ends('Exit')],
    ],
  },
  {
    mode: 'desktop',
    state: { timeAssistant: pauseState({ isRunning: true, isPaused: true, pausedUntil: null }) },
    menu: [
      ...['Show Lumivane', '-', 'Settings', 'Time Assistant'],
      ...['Resume Time Assistant (paused)', 'Accounts', '-', ...quickWindows, '-', ...ends('Exit')],
    ],
  },
])('the tray menu in mode $mode (macOS: $isMac)', ({ mode, isMac, state, menu }) => {
  expect(read(trayMenu(mode, state, isMac))).toEqual(menu);
});

it.each([
  {
    isMac: true,
    menus: ['Lumivane Desktop', 'Accounts', 'Edit', 'View', 'Window', 'Help'],
    edit: ['-', 'Speech'],
  },
  { menus: ['Accounts', 'Edit', 'View', 'Help'], edit: [] },
  { isLinux: true, menus: ['Accounts', 'Edit', 'View', 'File', 'Help'], edit: [] },
])('the application menus $menus without a tabbed window', (given) => {
  const { isMac = false, isLinux = false, menus, edit } = given;
  const template = applicationMenuTemplate({
    isMac,
    isLinux,
    appName: 'Lumivane Desktop',
    accountItems: [],
    showTimerItems: [{ label: 'Show Timer' }, { type: 'separator' }],
    helpItems: [],
    quit: vi.fn(),
  });
  expect(read(template)).toEqual(menus);
  const submenu = (label: string) =>
    read(template.find((item) => item.label === label)?.submenu as MenuItems);
  expect(submenu('Edit')).toEqual([
    ...['Undo', 'Redo', '-', 'Cut', 'Copy', 'Paste', 'Delete', 'Select All', ...edit],
  ]);
  expect(submenu('View').slice(0, 3)).toEqual(['Show Timer', '-', 'Reload']);
});

it.each([
  ['CommandOrControl+Alt+M', 'Alt+Ctrl+M', true],
  ['CommandOrControl+Alt+M', 'cmd+alt+m', true],
  ['CommandOrControl+Alt+M', 'CommandOrControl+Alt+S', false],
  ['CommandOrControl+M', 'CommandOrControl+Alt+M', false],
  [undefined, undefined, false],
])('%s and %s name the same keys: %s', (one, other, isSame) => {
  expect(sameAccelerator(one, other)).toBe(isSame);
});

it.each([
  ['a'.repeat(40), 'a'.repeat(40)],
  ['a'.repeat(41), `${'a'.repeat(37)}...`],
  [undefined, ''],
])('cuts the timer name %s', (name, shown) => expect(truncateTimerName(name)).toBe(shown));

it('shows the key of the system-wide shortcut, and keeps the former one working', async () => {
  const toggleTimer = vi.fn();
  const submenu = buildShowTimerItems({
    hasTimerWindow: true,
    isMac: false,
    configured: 'CommandOrControl+Alt+S',
    toggleTimer,
    showTimerFromShortcut: vi.fn(),
  });
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'View', submenu }]));
  // Pressed once, it would otherwise show the Timer and hide it again.
  expect(await runControl('menus.press', ['CommandOrControl+Alt+S'])).toBe(false);
  expect(await runControl('menus.press', ['CommandOrControl+Alt+M'])).toBe(true);
  expect(toggleTimer).toHaveBeenCalledOnce();
});

it('shows an account’s name with its "&", and hands it over as it is', () => {
  const account = { uuid: 'a', account: { installation: { name: 'Marks & Spencer' } } };
  const choose = vi.fn();
  const [item] = buildAccountItems({
    accounts: [account as AccountRecord],
    currentAccountUuid: null,
    labels: { add: 'Add', manage: 'Manage' },
    choose,
    addAccount() {},
  });
  expect(item?.label).toBe('Marks && Spencer');
  Menu.buildFromTemplate(item ? [item] : []).items[0]?.click();
  expect(choose).toHaveBeenCalledWith('a', 'Marks & Spencer');
});
