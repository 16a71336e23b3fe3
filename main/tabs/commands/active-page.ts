import { nextZoomLevel, zoomLevelToPercent, zoomPercentToLevel } from '@common/tabs/zoom';
import type { TabWindowParts } from '../parts';

/*
 * What menus, keys and the palette do to the page of the active tab. Without such a page, nothing.
 */

export function reloadActiveTab({ closing, state }: TabWindowParts): void {
  if (state.activeTabId !== null) closing.reloadTab(state.activeTabId);
}

export function forceReloadActiveTab(parts: TabWindowParts): void {
  const { activeView: tab, unsavedInput } = parts;
  if (activeTabHangs(parts)) reloadActiveTab(parts);
  else if (tab) unsavedInput.leave(tab, () => tab.page.reloadIgnoringCache());
}

/** Its page takes neither keys nor a plain reload. */
export function activeTabHangs({ state }: TabWindowParts): boolean {
  const { activeTabId, tabCrashState } = state;
  return activeTabId !== null && tabCrashState.get(activeTabId)?.isUnresponsive === true;
}

export function printActiveTab(parts: TabWindowParts): void {
  const tab = parts.activeView;
  parts.log('DEBUG', 'Print triggered', { activeTabId: parts.state.activeTabId });
  parts.log('DEBUG', 'Print view lookup', { found: tab !== null });
  tab?.page.print();
}

/** To the next preset. */
export function stepActiveZoom(parts: TabWindowParts, direction: 1 | -1): void {
  const page = parts.activeView?.page;
  const name = direction > 0 ? 'ZoomIn' : 'ZoomOut';
  parts.log('DEBUG', `${name} triggered`, { activeTabId: parts.state.activeTabId });
  parts.log('DEBUG', `${name} view lookup`, { found: page !== undefined });
  page?.setZoomLevel(nextZoomLevel(page.getZoomLevel(), direction));
}

export function setActiveZoom({ activeView }: TabWindowParts, percent: number): void {
  if (percent > 0) activeView?.page.setZoomLevel(zoomPercentToLevel(percent));
}

export function activeZoomPercent({ activeView }: TabWindowParts): number {
  return zoomLevelToPercent(activeView?.page.getZoomLevel() ?? 0);
}
