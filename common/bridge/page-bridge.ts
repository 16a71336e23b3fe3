import {
  accountStorePort,
  accountSwitchPort,
  socketFollowerPort,
  socketHostPort,
} from './account-and-socket';
import { accounts } from './accounts';
import { ai } from './ai';
import { appInfo } from './app-info';
import { appState } from './app-state';
import { attachments } from './attachments';
import type { Channels, EventArgs, MessageArgs } from './by-channel';
import { createChannels, createPageSide, type Transport } from './create';
import { data } from './data';
import { documentEditor, documentEditorWindow } from './document-editor';
import { notepad } from './notepad';
import type { PageSide } from './operation';
import { overlays } from './overlays';
import { appPrompt } from './prompt';
import { smallWindows } from './small-windows';
import { support } from './support';
import { tabs } from './tabs';
import { timeAssistant } from './time-assistant';
import { timers } from './timers';
import { windowControl } from './window-control';
import type { Platform } from '../shell/records';

/** Every operation of `window.desktop`, by name. */
export const pageOperations = {
  ...windowControl,
  ...appState,
  ...appInfo,
  ...smallWindows,
  ...data,
  ...accounts,
  ...attachments,
  ...tabs,
  ...timers,
  ...timeAssistant,
  ...ai,
  ...notepad,
  ...documentEditorWindow,
  ...support,
};

export const pageGroups = { appPrompt, documentEditor };

/** What pages may send and hear by channel, through `channels`. */
export const pagePorts = [
  ...Object.values(overlays),
  accountStorePort,
  accountSwitchPort,
  socketHostPort,
  socketFollowerPort,
] as const;

/** Operations whose channels pages may also use through `channels`. */
export const alsoByChannel = [
  accounts.requestAccountSwitch,
  accounts.onAccountChanged,
  accounts.onAccountsUpdated,
  accounts.onAccountSessionReady,
  appState.onSettingsUpdated,
  smallWindows.onTaskSelected,
  timers.onGracefulShutdown,
  timers.onShowAddTimer,
  timers.onShowLogTime,
  timers.onShowTimeSummary,
  timers.onStartSelectedTimer,
  timers.onStopSelectedTimer,
  timers.onUpdateStayOnTop,
  timers.onWakeOrUnlock,
  timeAssistant.onTimeAssistantRefresh,
] as const;

type Ports = (typeof pagePorts)[number];
type ByChannel = (typeof alsoByChannel)[number];

/** `window.desktop` of every page but the tab strip's. */
export type PageBridge = PageSide<typeof pageOperations> & {
  readonly [Group in keyof typeof pageGroups]: PageSide<(typeof pageGroups)[Group]>;
} & {
  readonly platform: Platform;
  readonly channels: Channels<MessageArgs<ByChannel, Ports>, EventArgs<ByChannel, Ports>>;
};

export function createPageBridge(transport: Transport, platform: Platform): PageBridge {
  const { send, on, removeAllListeners } = createChannels(pagePorts, alsoByChannel, transport);
  return {
    ...createPageSide(pageOperations, transport),
    appPrompt: createPageSide(pageGroups.appPrompt, transport),
    documentEditor: createPageSide(pageGroups.documentEditor, transport),
    platform,
    // Typed by the two lists that it was made from.
    channels: { send, on, removeAllListeners } as PageBridge['channels'],
  };
}
