import { accountStorePort, accountSwitchPort, socketHostPort } from './account-and-socket';
import { accounts } from './accounts';
import { appInfo } from './app-info';
import { appState } from './app-state';
import type { AccountChange } from '../accounts/records';
import type { Platform } from '../shell/records';
import type { Channels, EventArgs, MessageArgs, RequestTypes } from './by-channel';
import { createChannels, createPageSide, type Transport } from './create';
import { data } from './data';
import { message, typed, type PageSide } from './operation';
import { support } from './support';
import { mayCloseTab, tabStripPort } from './tab-strip';
import { brandingColor } from './tabs';
import { timers } from './timers';
import { windowControl } from './window-control';

/** The operations of the tab strip's page; it gets no others. */
export const tabWindowOperations = {
  mayCloseTab,

  dbGetSettings: data.dbGetSettings,
  dbCreateSettings: data.dbCreateSettings,
  dbSaveSettings: data.dbSaveSettings,
  onSettingsUpdated: appState.onSettingsUpdated,
  onThemeChanged: appState.onThemeChanged,
  onBrandingColorUpdated: brandingColor.onBrandingColorUpdated,

  dbGetAccounts: data.dbGetAccounts,
  dbAddAccount: data.dbAddAccount,
  dbEditAccount: data.dbEditAccount,
  dbDeleteAccount: data.dbDeleteById,
  sendAccountChanged: message('account-changed', typed<(change: AccountChange) => void>()),
  onAccountChanged: accounts.onAccountChanged,
  onAccountsUpdated: accounts.onAccountsUpdated,
  openAddAccountWindow: accounts.openAddAccountWindow,
  onAccountSessionReady: accounts.onAccountSessionReady,

  openExternal: appInfo.openExternal,
  setAppMode: appState.setAppMode,
  setAppSelection: appState.setAppSelection,
  relaunchApp: appState.relaunchApp,
  apiRequest: accounts.apiRequest,
  logWrite: appInfo.logWrite,
  pendoIsHost: support.pendoIsHost,
  pendoHostReady: support.pendoHostReady,
  pendoRelay: support.pendoRelay,
  onPendoRelay: support.onPendoRelay,

  dbLoadTimers: data.dbLoadTimers,
  dbSaveTimers: data.dbSaveTimers,
  dbAddTimer: data.dbAddTimer,
  dbEditTimer: data.dbEditTimer,
  dbDeleteById: data.dbDeleteById,
  updateWebSocketState: timers.updateWebSocketState,
  broadcastTimerDeleted: timers.broadcastTimerDeleted,
  onTimerDeleted: timers.onTimerDeleted,
  broadcastTimerUpdated: timers.broadcastTimerUpdated,
  onTimerUpdated: timers.onTimerUpdated,
  updateCurrentTimer: timers.updateCurrentTimer,
};

export const tabWindowPorts = [
  tabStripPort,
  accountStorePort,
  accountSwitchPort,
  socketHostPort,
] as const;

/** Operations that the strip's page uses by channel: some have no name in its bridge. */
export const tabWindowAlsoByChannel = [
  appInfo.getAppVersion,
  appState.getAppFlags,
  appState.relaunchApp,
  windowControl.onMaximized,
  windowControl.onUnmaximized,
  appState.onSettingsUpdated,
  brandingColor.onBrandingColorUpdated,
  accounts.onAccountChanged,
  accounts.onAccountSessionReady,
  accounts.onAccountsUpdated,
] as const;

type Ports = (typeof tabWindowPorts)[number];
type ByChannel = (typeof tabWindowAlsoByChannel)[number];
type Requests = RequestTypes<ByChannel>;

/** `window.desktop` of the tab strip's page. */
export type TabWindowBridge = PageSide<typeof tabWindowOperations> & {
  readonly platform: Platform;
  readonly channels: Channels<MessageArgs<ByChannel, Ports>, EventArgs<ByChannel, Ports>> & {
    request<Channel extends keyof Requests>(
      channel: Channel,
      ...args: Requests[Channel]['args']
    ): Promise<Requests[Channel]['result']>;
  };
};

export function createTabWindowBridge(transport: Transport, platform: Platform): TabWindowBridge {
  const channels = createChannels(tabWindowPorts, tabWindowAlsoByChannel, transport);
  return {
    ...createPageSide(tabWindowOperations, transport),
    platform,
    // Its types by channel are those of the two lists that it was made from.
    channels: channels as TabWindowBridge['channels'],
  };
}

/** The strip's page is typed as every page is; this gives it what it really has. */
export function tabWindowBridge(page: { desktop: unknown }): TabWindowBridge {
  return page.desktop as TabWindowBridge;
}
