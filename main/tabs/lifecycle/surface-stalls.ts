import { onConsoleLine } from '../console-lines';
import type { TabWindowParts } from '../parts';
import type { FollowedTab } from './automatic-reload';

const STALL_MARKER = '__LV_SURFACE_STALL__';
const RECOVERY_PAUSE_MS = 4000;

/**
 * Runs in every page: asks for a frame now and then while the tab is in front, and writes the marker
 * to the console when two in a row don't come.
 */
export const STALL_DETECTOR = `(() => {
  if (window.__lvStallDetector) return;
  window.__lvStallDetector = true;
  const isActive = () =>
    window.__IS_ACTIVE_TAB__ === true && document.visibilityState === 'visible';
  let misses = 0;
  const probe = () => {
    if (!isActive()) {
      misses = 0;
      setTimeout(probe, 1500);
      return;
    }
    let hasPainted = false;
    requestAnimationFrame(() => (hasPainted = true));
    setTimeout(() => {
      misses = isActive() && !hasPainted ? misses + 1 : 0;
      if (misses === 2) {
        misses = 0;
        console.log('${STALL_MARKER}');
      }
      setTimeout(probe, 1500);
    }, 1200);
  };
  setTimeout(probe, 1500);
})()`;

/** The active view can stop showing frames while its page still runs: attaching it again helps. */
export function followSurface(parts: TabWindowParts, { tabId, tab }: FollowedTab): void {
  const { state, placement, visibility } = parts;
  const { page } = tab;

  page.on('did-finish-load', () => {
    page.executeJavaScript(STALL_DETECTOR).catch(() => undefined);
  });
  onConsoleLine(page, STALL_MARKER, () => {
    if (parts.activeView !== tab || !parts.window?.isFocused()) return;
    const now = Date.now();
    if (now - state.lastStallRecoverAt < RECOVERY_PAUSE_MS) return;
    state.lastStallRecoverAt = now;
    const message =
      '[surface-stall] active tab reported a RAF/presentation stall — silent reattach';
    parts.log('WARN', message, { tabId, wcId: page.id });
    if (tab.maskInFlight) return;
    placement.detachTabView(tab);
    placement.attachTabView(tab);
    visibility.unthrottleView(tab);
    placement.applyBoundsToView(tab);
    parts.focus.focusActiveTab();
  });
}
