import type { WindowSize } from './placement';

export const WINDOW_DIMENSIONS = {
  MAIN: { width: 800, height: 650, minWidth: 800, minHeight: 600 },
  QUICK_LOG_TIME: { width: 780, height: 700 },
  QUICK_ADD_TASK: { width: 860, height: 750 },
  NOTEPAD: { width: 900, height: 800, minWidth: 700, minHeight: 500 },
  LOG_TIME: { width: 585, height: 685 },
  SETTINGS: { width: 780, height: 700, minWidth: 550, maxWidth: 900, minHeight: 600 },
  SEND_FEEDBACK: { width: 600, height: 660, minWidth: 460, minHeight: 520 },
  REPORT_PROBLEM: { width: 620, height: 640, minWidth: 480, minHeight: 420 },
  MANAGE_ACCOUNTS: { width: 560, height: 560, minWidth: 460, maxWidth: 760, minHeight: 380 },
  DEBUG: { width: 700, height: 600, minWidth: 500, minHeight: 400 },
  GENERAL_DEBUG: { width: 650, height: 550, minWidth: 500, minHeight: 400 },
  SELECT_TASK: { width: 900, height: 700, minWidth: 700, minHeight: 500 },
  ADD_TIMER: { width: 500, height: 520 },
  ADD_ACCOUNT: { width: 700, height: 600 },
  UPDATE: { width: 400, height: 280 },
  WEB_VIEW: { width: 1200, height: 800, minWidth: 800, minHeight: 600 },
} as const satisfies Record<string, WindowSize>;
