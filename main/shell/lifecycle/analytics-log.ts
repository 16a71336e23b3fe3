import { BUILD_CONFIG } from '@common/build-config';
import { addRequestHook } from '@main/accounts/request-hooks';
import { session } from 'electron';
import type { Logger } from '@main/shared/logger';

/** Notes in the log how the requests of the usage-analytics agent went. */
export function logAnalyticsRequests({ log }: Pick<Logger, 'log'>): void {
  const { contentHost, dataHost, vendorHosts } = BUILD_CONFIG.analytics;
  const filter = { urls: [contentHost, dataHost, vendorHosts].map((host) => `${host}/*`) };
  addRequestHook(session.defaultSession, 'onCompleted', {
    filter,
    run({ method, url, statusCode: status }) {
      const data = { method, ...placeOf(url), status };
      log(status >= 400 ? 'WARN' : 'INFO', 'Pendo', 'Analytics request completed', data);
    },
  });
  addRequestHook(session.defaultSession, 'onErrorOccurred', {
    filter,
    run({ method, url, error }) {
      log('WARN', 'Pendo', 'Analytics request FAILED', { method, ...placeOf(url), error });
    },
  });
}

/** Without the query, which holds what was recorded. */
function placeOf(url: string): { host: string; path: string } {
  if (!URL.canParse(url)) return { host: url, path: '' };
  const { host, pathname } = new URL(url);
  return { host, path: pathname };
}
