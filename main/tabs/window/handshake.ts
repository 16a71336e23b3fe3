import { toAccountMenuEntry } from '@common/tabs/account-menu-entry';
import { HOME_TAB_ID } from '@common/tabs/special-tabs';
import type { TabWindowParts } from '../parts';
import { offerCopiedLink } from './window-events';

/** The strip's page has loaded, perhaps anew: tells it about the window and which tabs to show. */
export async function handleTabWindowReady(parts: TabWindowParts): Promise<void> {
  const { state, context } = parts;
  const { accountUuid, accountName, initialUrl: url, accountEpoch } = state;
  parts.log('INFO', 'tab-window-ready', { accountUuid, accountName });
  const { window } = parts;
  if (!window) return;

  state.tabBarEditing = false;
  parts.accountChoice.stripIsReady();
  const ensureTimeAssistantTab = parts.registry.hasTimeAssistantTab();
  parts.toasts.clear();
  offerCopiedLink(parts);
  parts.sendToRenderer(window.isMaximized() ? 'window-maximized' : 'window-unmaximized');

  // A change of account tells the strip itself, and so does a new window.
  const isOvertaken = (): boolean =>
    state.accountUuid !== accountUuid ||
    state.accountEpoch !== accountEpoch ||
    parts.window !== window;
  const brandingColor = (await storedColor(parts)) ?? state.initialBrandingColor;
  if (isOvertaken()) return;
  if (brandingColor) parts.sendToRenderer('branding-color-updated', brandingColor);
  if (!accountUuid || !url) return;
  const hasSession = await context.sessionManager.signInStoredAccount(accountUuid);
  if (hasSession) parts.log('INFO', 'Account session ready', { accountUuid });
  else parts.log('WARN', 'Account has no session — tabs may show login', { accountUuid });
  if (isOvertaken()) return;

  const restored = restoreForStrip(parts);
  const start = {
    platform: context.platformString,
    isDev: false,
    brandingColor,
    ensureTimeAssistantTab,
    accountEpoch: state.accountEpoch,
    accountUuid,
  };
  const title = accountName ?? '';
  if (restored) parts.sendToRenderer('restore-tabs', { ...start, ...restored, accountName });
  else parts.sendToRenderer('tab-init', { ...start, url, title, isHomeTab: true });
}

/** A strip that loads anew names its tabs once more, and finds them with their pages. */
function restoreForStrip({ state, liveTabs, accountChanges, registry }: TabWindowParts) {
  if (state.browserViews.size === 0) return liveTabs.restoredTabs();
  liveTabs.saveTabStateFromBrowserViews();
  accountChanges.destroyAllBrowserViews({ spare: () => true });
  const restored = liveTabs.restoredTabs();
  // A Home tab has the id of restored ones only when it was restored itself.
  const [homeId = HOME_TAB_ID] = state.homeTabIds;
  const home = restored?.tabs.find(({ id }) => id === HOME_TAB_ID);
  if (home) home.id = homeId;
  if (restored?.activeTabId === HOME_TAB_ID) restored.activeTabId = homeId;
  registry.closeSparedTabsExcept(new Set(restored?.tabs.map(({ id }) => id)));
  return restored;
}

async function storedColor({ state, context }: TabWindowParts): Promise<string | null> {
  if (!state.accountUuid) return null;
  const account = await context.dataManager
    .getAccount({ uuid: state.accountUuid })
    .catch(() => null);
  return account && toAccountMenuEntry(account).color;
}
