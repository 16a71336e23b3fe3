import type { PaletteTabs } from '@common/bridge/tab-strip';
import type { PaletteContext } from '@common/palette/commands';
import { toAccountMenuEntry } from '@common/tabs/account-menu-entry';
import type { TabTimerTarget } from '@common/timers/timer-target';
import type { TabWindowParts } from '../parts';
import { readAccounts } from '../read-accounts';

/** Everything that the palette's list depends on, with the tabs as the strip has just told them. */
export async function buildCommandPaletteContext(
  parts: TabWindowParts,
  { tabs, activeTabId, canReopenClosedTab }: PaletteTabs,
): Promise<PaletteContext> {
  const { state, context } = parts;
  const options = context.getOptionsMenuContext();
  const noTarget: TabTimerTarget = { ok: false, reason: 'no-tab' };
  const [accounts, startTarget] = await Promise.all([
    readAccounts(parts, 'command-palette: could not read accounts'),
    options.capabilities.timerWindow ? parts.activeTabTimer.getActiveTimerTarget() : noTarget,
  ]);
  return {
    ...options,
    isMac: context.platformString === 'darwin',
    startTarget,
    hasActiveTab: parts.activeView !== null,
    zoomLevel: parts.activeView?.page.getZoomLevel() ?? 0,
    tabs,
    activeTabId: activeTabId ?? state.activeTabId,
    canReopenClosedTab,
    currentAccountUuid: state.accountUuid,
    accounts: accounts.map(toAccountMenuEntry),
  };
}
