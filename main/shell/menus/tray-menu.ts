import type { AccountRecord } from '@common/accounts/records';
import type { ShortcutSettings } from '@common/settings/records';
import type { Capabilities } from '@common/shell/records';
import { PAUSE_CHOICES, type PauseState } from '@common/time-assistant/pause';
import type { TrayTimer } from '@common/timers/records';
import { buildAccountItems, openAddAccountWindow } from '@main/shared/menus/account-items';
import { joinGroups, type MenuItems } from '@main/shared/menus/menu-groups';
import { buildQuickWindowItems } from './quick-window-items';

/** What the tray's menu shows. */
export interface TrayMenuState {
  capabilities: Readonly<Capabilities>;
  isTimerVisible: boolean;
  currentTimer: TrayTimer | null;
  stayOnTop: boolean;
  shortcuts: ShortcutSettings;
  accounts: readonly AccountRecord[];
  currentAccountUuid: string | null;
  timeAssistant: PauseState;
}

/** What the tray can ask of the app. */
export interface TrayActions {
  showMainWindow(): void;
  showDocumentEditor(): void;
  /** Toggles the Timer window, or creates it. */
  showTimerApp(): void;
  /** Stores the setting, and the app follows it. */
  saveStayOnTop(stayOnTop: boolean): Promise<unknown>;
  showTimeAssistant(): void;
  showSettings(): void;
  showQuickLogTime(): void;
  showQuickAddTask(): void;
  showNotepad(): void;
  showSendFeedback(): void;
  showReportProblem(): void;
  switchAccount(accountUuid: string, accountName: string): void;
  pauseTimeAssistant(minutes?: number): void;
  resumeTimeAssistant(): void;
  quit(): void;
}

/** What the tray does with the Timer window. */
export interface TimerControls {
  toggleTimer(): void;
  /** The selected one. */
  startTimer(): void;
  pauseTimer(): void;
  toggleStayOnTop(): void;
  addTimer(): void;
  logTime(): void;
}

export function truncateTimerName(name: string | null | undefined, max = 40): string {
  if (!name) return '';
  return name.length <= max ? name : `${name.slice(0, max - 3)}...`;
}

export function trayMenuTemplate(
  state: TrayMenuState,
  actions: TrayActions,
  timer: TimerControls,
  { isMac }: { isMac: boolean },
): MenuItems {
  const { tabs, timerIsPrimary, documentEditor, timeAssistant } = state.capabilities;
  return joinGroups([
    documentEditor ? [{ label: 'Document Editor', click: () => actions.showDocumentEditor() }] : [],
    tabs && !timerIsPrimary
      ? [{ label: 'Show Lumivane', click: () => actions.showMainWindow() }]
      : [],
    ...(state.capabilities.trayTimerControls ? timerGroups(state, timer) : []),
    [
      { label: 'Settings', click: () => actions.showSettings() },
      ...(timeAssistant ? timeAssistantItems(state.timeAssistant, actions) : []),
      { label: 'Accounts', submenu: accountItems(state, actions) },
    ],
    buildQuickWindowItems(state.shortcuts, actions),
    [
      { label: 'Send Feedback…', click: () => actions.showSendFeedback() },
      { label: 'Report a Problem…', click: () => actions.showReportProblem() },
      { label: isMac ? 'Quit' : 'Exit', click: () => actions.quit() },
    ],
  ]);
}

function timerGroups(state: TrayMenuState, timer: TimerControls): MenuItems[] {
  const { currentTimer, isTimerVisible, stayOnTop } = state;
  const startOrPause = currentTimer?.active
    ? { label: 'Pause Timer', click: () => timer.pauseTimer() }
    : { label: 'Start Timer', click: () => timer.startTimer() };
  return [
    [{ label: isTimerVisible ? 'Hide Timer' : 'Show Timer', click: () => timer.toggleTimer() }],
    [currentTimer ? startOrPause : { label: 'No Timer Selected', enabled: false }],
    [
      {
        label: 'Keep Timer on Top',
        type: 'checkbox',
        checked: stayOnTop,
        click: () => timer.toggleStayOnTop(),
      },
    ],
    [
      { label: 'Add Timer', click: () => timer.addTimer() },
      { label: 'Log Time', enabled: currentTimer !== null, click: () => timer.logTime() },
    ],
  ];
}

function timeAssistantItems(
  { running, paused, untilText }: PauseState,
  actions: TrayActions,
): MenuItems {
  const open = { label: 'Time Assistant', click: () => actions.showTimeAssistant() };
  if (!running) return [open];
  if (paused) {
    const until = untilText ? ` ${untilText}` : '';
    const label = `Resume Time Assistant (paused${until})`;
    return [open, { label, click: () => actions.resumeTimeAssistant() }];
  }
  const choices = PAUSE_CHOICES.map(({ label, minutes }) => ({
    label,
    click: () => actions.pauseTimeAssistant(minutes),
  }));
  return [open, { label: 'Pause Time Assistant', submenu: choices }];
}

function accountItems(
  { accounts, currentAccountUuid }: TrayMenuState,
  actions: TrayActions,
): MenuItems {
  return buildAccountItems({
    accounts,
    currentAccountUuid,
    labels: { add: 'Add Account…', manage: 'Manage Accounts…' },
    choose(accountUuid, accountName) {
      if (accountUuid !== currentAccountUuid) actions.switchAccount(accountUuid, accountName);
    },
    addAccount: openAddAccountWindow,
  });
}
