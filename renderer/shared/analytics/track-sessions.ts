import type { SurfaceEventName } from '@common/support/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { watch } from 'vue';
import { trackPendoSurfaceEvent } from './track-surface-event';

interface SessionEvent {
  eventName: SurfaceEventName;
  surface: string;
  getAppVersion: () => Promise<string>;
}

/** Counts the start of one of the app's main windows, once for each account that is worked with. */
export function trackSessions({ eventName, surface, getAppVersion }: SessionEvent): void {
  const accounts = useAccountStore();

  async function track(): Promise<void> {
    await trackPendoSurfaceEvent({
      eventName,
      metadata: { surface },
      account: accounts.currentAccount,
      appMode: window.__APP_FLAGS__?.appMode,
      appVersion: await getAppVersion(),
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
