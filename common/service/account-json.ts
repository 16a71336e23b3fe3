import { isRecord } from '../values/is-record';
import type { ServiceId } from './ids';

/** Where a site tells about itself, below the account's API endpoint. */
export const ACCOUNT_PATH = 'account.json';

/** A site as it tells about itself. An account of the app is an `AccountRecord`. */
export interface ServiceAccount {
  /** The installation's id. */
  id?: ServiceId;
  companyname?: string;
  /** Scheme and last slash may be missing. */
  URL?: string;
  awsRegion?: string;
  code?: string;
  environment?: { serviceUrls?: { notificationServer?: string } };
  canUploadFilesDirectly?: boolean;
  installationTrackingEnabled?: boolean | string | number;
  /** The same on sites that don't know the other field. */
  trackingEnabled?: boolean | string | number;
  /** When asked with `getPreferences`. */
  ai?: { enabled?: boolean; features?: Partial<Record<string, { enabled?: boolean }>> };
}

export function accountIn(answer: unknown): ServiceAccount | null {
  const account = isRecord(answer) ? answer.account : null;
  return isRecord(account) ? account : null;
}
