import type { AccountMenuEntry } from '../accounts/records';
import type { PaletteTabs } from '../bridge/tab-strip';
import type { Capabilities } from '../shell/records';
import {
  formatAccelerator,
  MAC_QUIT_ACCELERATOR,
  TAB_KEY_SHORTCUTS,
  TAB_SHORTCUTS,
} from '../tabs/tab-keys';
import type { PaletteGroup, PaletteIcon, PaletteItem } from '../tabs/records';
import { cleanTabName } from '../tabs/tab-names';
import { ZOOM_PRESETS, zoomLevelToPercent } from '../tabs/zoom';
import { PAUSE_CHOICES, type PauseState } from '../time-assistant/pause';
import { timerTargetMessage, type TabTimerTarget } from '../timers/timer-target';

export const PALETTE_COMMANDS = [
  'start-timer-for-tab',
  'toggle-timer',
  'log-time',
  'time-summary',
  'quick-log-time',
  'quick-add-task',
  'time-assistant',
  'pause-time-assistant',
  'resume-time-assistant',
  'notepad',
  'new-tab',
  'reopen-closed-tab',
  'next-tab',
  'previous-tab',
  'switch-tab',
  'reload-tab',
  'close-tab',
  'copy-link',
  'find',
  'print',
  'zoom-in',
  'zoom-out',
  'zoom-to',
  'switch-account',
  'manage-accounts',
  'settings',
  'check-for-updates',
  'send-feedback',
  'report-problem',
  'help',
  'quit',
] as const;

export type PaletteCommand = (typeof PALETTE_COMMANDS)[number];

export const PALETTE_ZOOM_PRESETS = ZOOM_PRESETS.filter(
  (percent) => percent >= 50 && percent <= 200,
);

/** What the palette's list depends on, at the moment it opens. */
export interface PaletteContext extends PaletteTabs {
  capabilities: Pick<Capabilities, 'tabs' | 'timerWindow' | 'timeAssistant'>;
  isMac: boolean;
  timerVisible: boolean;
  selectedTimer: { name: string } | null;
  startTarget: TabTimerTarget;
  /** The active tab's page is loaded. */
  hasActiveTab: boolean;
  zoomLevel: number;
  currentAccountUuid: string | null;
  accounts: readonly AccountMenuEntry[];
  /** Somebody else installs the updates. */
  updatesManaged: boolean;
  /** The registered global shortcuts. */
  shortcuts: Partial<
    Record<'quickLogTime' | 'quickAddTask' | 'notepad' | 'showTimerWindow', string>
  >;
  timeAssistantPause: Pick<PauseState, 'running' | 'paused' | 'untilText'>;
}

interface Row {
  command: PaletteCommand;
  arg?: string;
  /** Where command and argument don't tell the row apart. */
  id?: string;
  label: string;
  icon: PaletteIcon;
  keywords: string;
  accelerator?: string;
  detail?: string;
  /** Why it can't run now; false when it can. */
  blocked?: string | false;
}

const FIRST_TABS = 8;

/** Everything that the tabbed window and the app can do now, group by group. */
export function buildPaletteCommands(context: PaletteContext): PaletteItem[] {
  const { isMac } = context;
  const groups: [PaletteGroup, Row[]][] = [
    ['Timer', timerRows(context)],
    ['Tools', toolRows(context)],
  ];
  if (context.capabilities.tabs) {
    groups.push(
      ['Tabs', tabRows(context)],
      ['Switch to tab', openTabRows(context)],
      ['View', viewRows(context)],
    );
  }
  groups.push(['Accounts', accountRows(context)], ['App', appRows(context)]);
  return groups.flatMap(([group, rows]) => rows.map((row) => toItem(row, group, isMac)));
}

function toItem(row: Row, group: PaletteGroup, isMac: boolean): PaletteItem {
  const { command, arg, label, icon, keywords, detail, blocked } = row;
  const shortcut = formatAccelerator(row.accelerator, isMac);
  return {
    id: row.id ?? (arg === undefined ? command : `${command}:${arg}`),
    command,
    ...(arg === undefined ? {} : { arg }),
    label,
    group,
    icon,
    keywords,
    ...(shortcut ? { shortcut } : {}),
    ...(detail ? { detail } : {}),
    ...(blocked ? { disabled: true, reason: blocked } : {}),
  };
}

function timerRows(context: PaletteContext): Row[] {
  const { capabilities, selectedTimer, shortcuts } = context;
  const rows: Row[] = [];
  if (capabilities.timerWindow && capabilities.tabs) {
    rows.push({
      command: 'start-timer-for-tab',
      label: 'Start timer for this tab',
      icon: 'start-timer',
      keywords: 'task project track',
      accelerator: TAB_SHORTCUTS.startTimerForTab,
      blocked: whyNoTimer(context),
    });
  }
  if (capabilities.timerWindow) {
    rows.push(
      {
        command: 'toggle-timer',
        label: context.timerVisible ? 'Hide Timer' : 'Show Timer',
        icon: 'timer',
        keywords: 'show window',
        accelerator: shortcuts.showTimerWindow,
      },
      {
        command: 'log-time',
        label: 'Log time',
        icon: 'log-time',
        keywords: 'timelog selected timer',
        detail: selectedTimer?.name,
        blocked: !selectedTimer && 'Select a timer in the Timer first',
      },
    );
  }
  rows.push(
    {
      command: 'time-summary',
      label: 'Show time summary',
      icon: 'time-summary',
      keywords: 'today this week logged totals target billable report hours',
      blocked:
        !capabilities.timerWindow &&
        'Needs the Timer. Turn it on in Settings → General → App mode.',
    },
    {
      command: 'quick-log-time',
      label: 'Quick log time',
      icon: 'quick-log-time',
      keywords: 'timelog',
      accelerator: shortcuts.quickLogTime,
    },
  );
  return rows;
}

function whyNoTimer({ startTarget, accounts }: PaletteContext): string | false {
  if (startTarget.ok) return false;
  if (startTarget.reason !== 'other-account') return timerTargetMessage(startTarget.reason);
  const { reason, kind, accountUuid } = startTarget;
  return timerTargetMessage(reason, { kind, accountName: nameOfAccount(accounts, accountUuid) });
}

function nameOfAccount(
  accounts: readonly AccountMenuEntry[],
  accountUuid: string | null,
): string | undefined {
  return accounts.find(({ uuid }) => uuid === accountUuid)?.name;
}

/** A tab would cover the first-run screen. */
const whyNoTab = ({ currentAccountUuid }: PaletteContext) =>
  !currentAccountUuid && 'Connect your account first';

function toolRows(context: PaletteContext): Row[] {
  const { capabilities, timeAssistantPause, shortcuts } = context;
  const rows: Row[] = [];
  if (capabilities.timeAssistant && capabilities.tabs) {
    rows.push(
      {
        command: 'time-assistant',
        label: 'Time Assistant',
        icon: 'time-assistant',
        keywords: 'open show suggestions activity',
        blocked: whyNoTab(context),
      },
      ...pauseRows(timeAssistantPause),
    );
  }
  rows.push(
    {
      command: 'notepad',
      label: 'Notepad',
      icon: 'notepad',
      keywords: 'notes',
      accelerator: shortcuts.notepad,
    },
    {
      command: 'quick-add-task',
      label: 'Quick add task',
      icon: 'quick-add-task',
      keywords: 'new task create',
      accelerator: shortcuts.quickAddTask,
    },
  );
  return rows;
}

function pauseRows({ running, paused, untilText }: PaletteContext['timeAssistantPause']): Row[] {
  const keywords = 'recording tracking capture privacy stop break';
  if (paused) {
    return [
      {
        command: 'resume-time-assistant',
        label: 'Resume Time Assistant',
        icon: 'resume',
        keywords: `${keywords} start continue`,
        detail: `Paused ${untilText}`.trim(),
      },
    ];
  }
  const pause = { command: 'pause-time-assistant', icon: 'pause', keywords } as const;
  const label = 'Pause Time Assistant';
  if (!running) {
    const blocked = 'Time Assistant is off. Turn it on in Settings → Time Assistant.';
    return [{ ...pause, label, blocked }];
  }
  return PAUSE_CHOICES.map((choice) => ({
    ...pause,
    id: `${pause.command}:${choice.minutes ?? 'until-resumed'}`,
    arg: choice.minutes?.toString(),
    label: `${label} ${choice.label.charAt(0).toLowerCase()}${choice.label.slice(1)}`,
  }));
}

const whyNoPage = ({ hasActiveTab }: PaletteContext) =>
  !hasActiveTab && 'This tab has no page open yet';

function tabRows(context: PaletteContext): Row[] {
  const noOtherTab = context.tabs.length < 2 && 'No other tab';
  const noPage = whyNoPage(context);
  return [
    {
      command: 'new-tab',
      label: 'New tab',
      icon: 'new-tab',
      keywords: 'open',
      accelerator: TAB_KEY_SHORTCUTS.newTab,
      blocked: whyNoTab(context),
    },
    {
      command: 'reopen-closed-tab',
      label: 'Reopen closed tab',
      icon: 'new-tab',
      keywords: 'undo restore last',
      accelerator: TAB_KEY_SHORTCUTS.reopenTab,
      blocked: !context.canReopenClosedTab && 'No closed tab to reopen',
    },
    {
      command: 'next-tab',
      label: 'Next tab',
      icon: 'tab',
      keywords: 'switch right',
      accelerator: TAB_KEY_SHORTCUTS.nextTab,
      blocked: noOtherTab,
    },
    {
      command: 'previous-tab',
      label: 'Previous tab',
      icon: 'tab',
      keywords: 'switch left back',
      accelerator: TAB_KEY_SHORTCUTS.previousTab,
      blocked: noOtherTab,
    },
    {
      command: 'reload-tab',
      label: 'Reload tab',
      icon: 'reload',
      keywords: 'refresh',
      accelerator: TAB_SHORTCUTS.reload,
      blocked: noPage,
    },
    {
      command: 'close-tab',
      label: 'Close tab',
      icon: 'close-tab',
      keywords: 'shut remove',
      accelerator: TAB_SHORTCUTS.closeTab,
      blocked: !context.activeTabId && 'No tab is open',
    },
    {
      command: 'copy-link',
      label: 'Copy link',
      icon: 'copy-link',
      keywords: 'url address clipboard share',
      blocked: noPage,
    },
    {
      command: 'find',
      label: 'Find in page',
      icon: 'find',
      keywords: 'search text',
      accelerator: TAB_SHORTCUTS.find,
      blocked: noPage,
    },
    {
      command: 'print',
      label: 'Print',
      icon: 'print',
      keywords: 'pdf paper',
      accelerator: TAB_SHORTCUTS.print,
      blocked: noPage,
    },
  ];
}

function openTabRows({ tabs, activeTabId, accounts }: PaletteContext): Row[] {
  return tabs.map((tab, index) => {
    const accountName = tab.type ? undefined : nameOfAccount(accounts, tab.accountUuid);
    const customName = cleanTabName(tab.customTitle);
    const isLast = index === tabs.length - 1;
    return {
      command: 'switch-tab',
      arg: tab.id,
      label: customName ?? (tab.title || 'Untitled tab'),
      icon: tab.type === 'time-assistant' ? 'time-assistant' : tab.pinned ? 'pin' : 'tab',
      keywords: words('tab', tab.pinned && 'pinned pin', accountName, customName && tab.title),
      accelerator: acceleratorOfTab(index, isLast),
      detail: accountName,
      blocked:
        tab.id === activeTabId && (accountName ? `${accountName} · Current tab` : 'Current tab'),
    };
  });
}

const words = (...parts: (string | false | null | undefined)[]): string =>
  parts.filter(Boolean).join(' ');

function acceleratorOfTab(index: number, isLast: boolean): string | undefined {
  if (index < FIRST_TABS) return TAB_KEY_SHORTCUTS.goToTab(index + 1);
  return isLast ? TAB_KEY_SHORTCUTS.goToTab(FIRST_TABS + 1) : undefined;
}

function viewRows(context: PaletteContext): Row[] {
  const noPage = whyNoPage(context);
  const current = zoomLevelToPercent(context.zoomLevel);
  return [
    {
      command: 'zoom-in',
      label: 'Zoom in',
      icon: 'zoom-in',
      keywords: 'bigger larger',
      accelerator: TAB_SHORTCUTS.zoomIn,
      blocked: noPage,
    },
    {
      command: 'zoom-out',
      label: 'Zoom out',
      icon: 'zoom-out',
      keywords: 'smaller',
      accelerator: TAB_SHORTCUTS.zoomOut,
      blocked: noPage,
    },
    ...PALETTE_ZOOM_PRESETS.map((percent): Row => {
      const isActualSize = percent === 100;
      return {
        command: 'zoom-to',
        arg: `${percent}`,
        label: `Zoom to ${percent}%${isActualSize ? ' (actual size)' : ''}`,
        icon: 'zoom',
        keywords: words(`zoom ${percent} percent`, isActualSize && 'reset'),
        accelerator: isActualSize ? TAB_SHORTCUTS.actualSize : undefined,
        blocked: noPage || (percent === current && 'Current zoom'),
      };
    }),
  ];
}

function accountRows({ capabilities, accounts, currentAccountUuid }: PaletteContext): Row[] {
  const switches = accounts
    .filter(({ uuid }) => capabilities.tabs && uuid)
    .map(({ uuid, name, email }): Row => {
      const isCurrent = uuid === currentAccountUuid;
      return {
        command: 'switch-account',
        arg: uuid,
        label: `Switch to ${name || 'Unknown account'}`,
        icon: 'account',
        keywords: words('account site', email),
        detail: isCurrent ? undefined : email,
        blocked: isCurrent && 'Current account',
      };
    });
  return [
    ...switches,
    {
      command: 'manage-accounts',
      label: 'Manage accounts…',
      icon: 'manage-accounts',
      keywords: 'add remove sign',
    },
  ];
}

function appRows({ updatesManaged, isMac }: PaletteContext): Row[] {
  return [
    {
      command: 'settings',
      label: 'Settings',
      icon: 'settings',
      keywords: 'preferences options',
    },
    {
      command: 'check-for-updates',
      label: 'Check for updates',
      icon: 'updates',
      keywords: 'update version about upgrade',
      blocked: updatesManaged && 'Updates are managed by your IT department',
    },
    {
      command: 'send-feedback',
      label: 'Send feedback…',
      icon: 'send-feedback',
      keywords: 'feedback suggest idea feature request question contact support bug',
    },
    {
      command: 'report-problem',
      label: 'Report a problem…',
      icon: 'report-problem',
      keywords: 'bug feedback support help diagnostics',
    },
    {
      command: 'help',
      label: 'Help',
      icon: 'help',
      keywords: 'support docs documentation guide how manual',
    },
    {
      command: 'quit',
      label: 'Quit',
      icon: 'quit',
      keywords: 'exit close app',
      accelerator: isMac ? MAC_QUIT_ACCELERATOR : undefined,
    },
  ];
}

type RunnableItem = PaletteItem & { command: PaletteCommand };

const isRunnable = (item: PaletteItem): item is RunnableItem =>
  !item.disabled && PALETTE_COMMANDS.some((command) => command === item.command);

/** The chosen item, when it may run. The id comes from the page, so it is looked up. */
export function paletteItemToRun(items: readonly PaletteItem[], id: unknown): RunnableItem | null {
  const item = items.find((candidate) => candidate.id === id);
  return item && isRunnable(item) ? item : null;
}
