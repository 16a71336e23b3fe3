import type { AccountRecord } from '@common/accounts/records';
import type { AppMode } from '@common/shell/records';
import type { PendoRelayPayload } from '@common/support/records';

interface SurfaceEvent extends Pick<PendoRelayPayload, 'eventName' | 'metadata'> {
  account: AccountRecord | null;
  appMode: AppMode | undefined;
  appVersion: string;
  accountsCount: number;
}

/** Notes that a part of the app was opened. Without an analytics agent the event ends here. */
export async function trackPendoSurfaceEvent(_event: SurfaceEvent): Promise<void> {}
