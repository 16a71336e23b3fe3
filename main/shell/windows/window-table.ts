import type { BrowserWindowConstructorOptions } from 'electron';
import { WINDOW_DIMENSIONS } from '@main/shared/windows/dimensions';

/** What is fixed about a small window, wherever it is opened. */
export interface WindowLook {
  /** Its folder in `renderer/`. */
  page: string;
  title: string;
  size: { width: number; height: number } & Pick<
    BrowserWindowConstructorOptions,
    'minWidth' | 'minHeight' | 'maxWidth'
  >;
  /** What the user can change: nothing, the size, or also minimise and maximise. */
  sizing?: 'resizable' | 'free';
  fullscreenable?: false;
  /** Without a word here it is kept out of the taskbar. */
  taskbar?: 'always' | 'unless modal';
  /** On macOS it keeps the system's frame, its buttons out of sight. */
  hasMacFrame?: true;
  /** Opened from anywhere by a shortcut, over whatever the user is doing. */
  isQuick?: true;
  /** On a right click; the edit menu without a word here. */
  menu?: 'none' | 'edit and links';
  /** Component of its log records. */
  component: string;
  /** What its log records call it; without a name its comings and goings are not logged. */
  logName?: string;
  failure: string;
}

const quick = { isQuick: true, fullscreenable: false } as const;
const dialog = { sizing: 'free', hasMacFrame: true } as const;
const debug = { sizing: 'free', menu: 'none' } as const;

export const SMALL_WINDOWS = {
  quickLogTime: {
    ...quick,
    page: 'quick-log-time-window',
    title: 'Quick log time',
    size: WINDOW_DIMENSIONS.QUICK_LOG_TIME,
    component: 'QuickLogTime',
    logName: 'Quick log time window',
    failure: 'Error showing quick log time window',
  },
  quickAddTask: {
    ...quick,
    page: 'quick-add-task-window',
    title: 'Quick add task',
    size: WINDOW_DIMENSIONS.QUICK_ADD_TASK,
    component: 'QuickAddTask',
    logName: 'Quick add task window',
    failure: 'Error showing quick add task window',
  },
  notepad: {
    ...quick,
    page: 'notepad-window',
    title: 'Notepad',
    size: WINDOW_DIMENSIONS.NOTEPAD,
    sizing: 'resizable',
    menu: 'edit and links',
    component: 'Notepad',
    logName: 'Quick notepad window',
    failure: 'Error showing notepad window',
  },
  logTime: {
    page: 'log-time-window',
    title: 'Log time',
    size: WINDOW_DIMENSIONS.LOG_TIME,
    fullscreenable: false,
    component: 'LogTime',
    logName: 'Log time window',
    failure: 'Error opening log time window',
  },
  selectTask: {
    page: 'select-task-window',
    title: 'Select task',
    size: WINDOW_DIMENSIONS.SELECT_TASK,
    sizing: 'resizable',
    component: 'SelectTask',
    logName: 'Select task window',
    failure: 'Error opening select task window',
  },
  addTimer: {
    page: 'add-timer-window',
    title: 'Add timer',
    size: WINDOW_DIMENSIONS.ADD_TIMER,
    component: 'AddTimer',
    failure: 'Error opening add timer window',
  },
  settings: {
    ...dialog,
    page: 'settings-window',
    title: 'Settings',
    size: WINDOW_DIMENSIONS.SETTINGS,
    taskbar: 'unless modal',
    component: 'Settings',
    failure: 'Error opening settings window',
  },
  manageAccounts: {
    ...dialog,
    page: 'manage-accounts-window',
    title: 'Manage accounts',
    size: WINDOW_DIMENSIONS.MANAGE_ACCOUNTS,
    component: 'ManageAccounts',
    failure: 'Error opening manage accounts window',
  },
  reportProblem: {
    ...dialog,
    page: 'report-problem-window',
    title: 'Report a Problem',
    size: WINDOW_DIMENSIONS.REPORT_PROBLEM,
    taskbar: 'always',
    component: 'ReportProblem',
    failure: 'Error opening the Report a Problem window',
  },
  sendFeedback: {
    ...dialog,
    page: 'send-feedback-window',
    title: 'Send Feedback',
    size: WINDOW_DIMENSIONS.SEND_FEEDBACK,
    taskbar: 'always',
    component: 'SendFeedback',
    failure: 'Error opening the Send Feedback window',
  },
  update: {
    page: 'update-window',
    title: 'Update available',
    size: WINDOW_DIMENSIONS.UPDATE,
    menu: 'none',
    component: 'UpdateWindow',
    failure: 'Error opening update window',
  },
  debug: {
    ...debug,
    page: 'debug-window',
    title: 'WebSocket Debug',
    size: WINDOW_DIMENSIONS.DEBUG,
    component: 'Debug',
    logName: 'Debug window',
    failure: 'Error opening debug window',
  },
  generalDebug: {
    ...debug,
    page: 'general-debug-window',
    title: 'Debug Tools',
    size: WINDOW_DIMENSIONS.GENERAL_DEBUG,
    component: 'GeneralDebug',
    logName: 'General debug window',
    failure: 'Error opening general debug window',
  },
} as const satisfies Record<string, WindowLook>;

export type SmallWindowName = keyof typeof SMALL_WINDOWS;
