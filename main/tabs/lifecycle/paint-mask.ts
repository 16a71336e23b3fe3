import { withinTime } from '@main/shared/time-limit';
import type { TabWindowParts } from '../parts';

/** A page that paints nothing by then is shown as it is. */
const MASK_LIMIT_MS = 1800;

/** Has the strip cover the active tab, whose page paints out of sight meanwhile. */
export function maskUntilPainted(
  parts: TabWindowParts,
  reason: string,
  { reattach }: { reattach: boolean },
): void {
  const { state, placement, visibility } = parts;
  const tabId = state.activeTabId;
  const tab = parts.activeView;
  if (!tabId || !tab || tab.resurrecting || tab.overlayHidden || tab.maskInFlight) return;

  tab.maskInFlight = true;
  parts.log('DEBUG', 'Masking active tab until painted', { tabId, reason, reattach });
  parts.sendToRenderer('tab-reloading-start', { tabId });
  if (reattach) placement.detachTabView(tab);
  if (!placement.isAttached(tab)) placement.attachTabView(tab);
  visibility.unthrottleView(tab);
  tab.page.setAudioMuted(false);
  visibility.tellPage(tab, 'visible');
  placement.parkView(tab);

  const end = (): void => {
    tab.maskInFlight = false;
    if (parts.activeView === tab) {
      placement.applyBoundsToView(tab);
      parts.focus.focusActiveTab();
    }
    parts.sendToRenderer('tab-reloading-end', { tabId });
  };
  // A page that goes away while it paints ends the cover, too.
  withinTime(visibility.waitForPaintFrame(tab), MASK_LIMIT_MS).then(end, end);
}
