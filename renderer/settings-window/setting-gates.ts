import type { Platform } from '@common/shell/records';
import { ALL_CAPABILITIES, type Capabilities } from './tabs';

type Gate = (capabilities: Capabilities, platform?: Platform) => boolean | undefined;

const withTimer: Gate = ({ timerWindow }) => timerWindow;
const withTabs: Gate = ({ tabs }) => tabs;
const withAnyTime: Gate = ({ timerWindow, timeAssistant }) => timerWindow || timeAssistant;

export const SETTING_GATES = Object.freeze({
  showTotal: withTimer,
  showTimerTotals: withTimer,
  blinkTimer: withTimer,
  scrollTimerNames: withTimer,
  stayOnTop: withTimer,
  pauseOnIdle: withTimer,
  removeDeleted: withTimer,
  showTrayTime: ({ timerWindow }, platform) => timerWindow && platform === 'darwin',
  resetTimer: withTimer,
  markComplete: withTimer,
  dailyTargetHours: withTimer,
  roundTimeToNearest: withAnyTime,
  workingHours: withAnyTime,
  timerNotificationEvents: withTimer,
  reminders: withTimer,
  dockBadgeCount: ({ dockBadge }, platform) =>
    dockBadge && (platform === 'darwin' || platform === 'win32'),
  tabNameOrder: withTabs,
  showTimerWindowShortcut: withTimer,
  externalLinkTarget: withTabs,
  askWhereToSaveDownloads: withTabs,
  clearBrowserCache: withTabs,
  enableDevTools: withTabs,
  timeAssistant: ({ timeAssistant }) => timeAssistant,
} satisfies Record<string, Gate>);

/** Which settings a panel offers; only `true` shows one. */
export type ShownSettings = Partial<Record<keyof typeof SETTING_GATES, boolean>>;

export function settingVisibility(
  capabilities: Capabilities = ALL_CAPABILITIES,
  platform?: Platform,
): ShownSettings {
  const gates: [string, Gate][] = Object.entries(SETTING_GATES);
  return Object.fromEntries(
    gates.map(([key, gate]) => [key, gate(capabilities, platform) === true]),
  );
}
