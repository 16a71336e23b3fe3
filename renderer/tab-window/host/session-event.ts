import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { useAccountStore } from '@shared/accounts/account-store';
import { trackPendoSurfaceEvent } from '@shared/analytics/track-surface-event';
import { watch } from 'vue';

/** Counts the start of the app, once for each account that is worked with. */
export function trackSessions(): void {
  const accounts = useAccountStore();

  async function track(): Promise<void> {
    await trackPendoSurfaceEvent({
      eventName: 'desktop_session_started',
      metadata: { surface: 'tabbed_window' },
      account: accounts.currentAccount,
      appMode: window.__APP_FLAGS__?.appMode,
      appVersion: await tabWindowBridge(window).channels.request('get-app-version'),
      accountsCount: accounts.accounts.length,
    });
  }

  // Nobody misses a count.
  const trackQuietly = (): void => void track().catch(() => {});
  trackQuietly();
  watch(
    () => accounts.currentAccount?.uuid,
    (uuid) => {
      if (uuid) trackQuietly();
    },
  );
}
