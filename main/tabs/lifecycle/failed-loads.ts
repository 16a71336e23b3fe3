import { loggableUrl } from '@main/shared/logger';
import type { TabWindowParts } from '../parts';
import { type FollowedTab, reloadAutomatically } from './automatic-reload';
import { crashStateOf } from './crash-state';
import { removeErrorCard, showErrorCard } from './error-card';

/** The page itself gave up the load, for another one or for a download. */
const ERR_ABORTED = -3;
const RETRY_DELAY_MS = 2000;

/** A page that can't be loaded is tried once more, then the strip says so in its place. */
export function followLoads(parts: TabWindowParts, followed: FollowedTab): void {
  const { tabId, tab } = followed;
  const { page } = tab;
  const { state } = parts;
  let retry: NodeJS.Timeout | undefined;

  page.on('did-start-loading', () => {
    clearTimeout(retry);
    const crashes = state.tabCrashState.get(tabId);
    if (crashes) crashes.loadFailed = false;
  });
  page.on('did-fail-load', (_event, errorCode, errorDescription, address, isMainFrame) => {
    if (!isMainFrame || errorCode === ERR_ABORTED) return;
    const validatedURL = loggableUrl(address);
    const data = { tabId, errorCode, errorDescription, validatedURL };
    parts.log('WARN', 'Tab did-fail-load', data);
    // A sign-in goes on by itself, and its addresses work only once.
    if (parts.links.isTabMidSignIn(tab, address)) return;

    const crashes = crashStateOf(state, tabId);
    crashes.loadFailed = true;
    if (crashes.retryAttempts > 0) {
      const url = address || tab.firstUrl;
      const failure = { tabId, errorCode, errorDescription, url };
      showErrorCard(parts, tab, () => parts.sendToRenderer('tab-load-failed', failure));
      return;
    }
    crashes.retryAttempts = 1;
    retry = setTimeout(
      () => reloadAutomatically(parts, followed, `did-fail-load:${errorCode}`),
      RETRY_DELAY_MS,
    );
  });
  page.on('did-stop-loading', () => {
    const crashes = state.tabCrashState.get(tabId);
    // A page that crashes while it loads stops loading, too.
    if (crashes?.loadFailed || page.isCrashed()) return;
    if (crashes) crashes.retryAttempts = 0;
    removeErrorCard(parts, tabId, tab);
  });
  page.once('destroyed', () => clearTimeout(retry));
}
