import type { TabWindowParts } from '../parts';
import { type FollowedTab, reloadAutomatically } from './automatic-reload';
import { crashStateOf } from './crash-state';
import { showErrorCard } from './error-card';

/** A crash so soon after another is the page's own fault. */
const REPEATED_CRASH_MS = 30_000;
const RELOAD_DELAY_MS = 200;

/** A page whose process ends comes back once; the strip knows of one that hangs. */
export function followProcess(parts: TabWindowParts, followed: FollowedTab): void {
  const { tabId, tab } = followed;
  const { page } = tab;
  const { state } = parts;
  let reload: NodeJS.Timeout | undefined;

  function noteResponsive(): boolean {
    const crashes = state.tabCrashState.get(tabId);
    if (!crashes?.isUnresponsive) return false;
    crashes.isUnresponsive = false;
    parts.log('INFO', 'Tab responsive', { tabId });
    parts.sendToRenderer('tab-responsive', { tabId });
    return true;
  }

  page.on('render-process-gone', (_event, { reason, exitCode }) => {
    const crashes = crashStateOf(state, tabId);
    const comeBack = (): void =>
      reloadAutomatically(parts, followed, `render-process-gone:${reason}`);
    // Somebody ended it because it hung: that is no crash.
    if (noteResponsive()) {
      comeBack();
      return;
    }
    const now = Date.now();
    if (now - crashes.lastCrashAt > REPEATED_CRASH_MS) crashes.crashCount = 0;
    crashes.crashCount++;
    crashes.lastCrashAt = now;
    const data = { tabId, reason, exitCode, crashCount: crashes.crashCount };
    parts.log('ERROR', 'Tab render process gone', data);
    if (crashes.crashCount === 1) reload = setTimeout(comeBack, RELOAD_DELAY_MS);
    else showErrorCard(parts, tab, () => parts.sendToRenderer('tab-crashed', data));
  });
  page.on('unresponsive', () => {
    const crashes = crashStateOf(state, tabId);
    if (crashes.isUnresponsive) return;
    crashes.isUnresponsive = true;
    parts.log('WARN', 'Tab unresponsive', { tabId });
    parts.sendToRenderer('tab-unresponsive', { tabId });
  });
  page.on('responsive', noteResponsive);
  page.once('destroyed', () => clearTimeout(reload));
}
