import { BUILD_CONFIG } from './build-config';

const { analytics, serviceDomain, serviceDomainEU, storageDomain } = BUILD_CONFIG;

const directives: Record<string, string[]> = {
  'default-src': ["'self'"],
  'script-src': ["'self'", "'unsafe-inline'", analytics.contentHost, analytics.dataHost],
  'style-src': ["'self'", "'unsafe-inline'", BUILD_CONFIG.webFontStyleHost, analytics.contentHost],
  'img-src': ["'self'", 'data:', 'blob:', 'https:'],
  'font-src': ["'self'", 'data:', BUILD_CONFIG.webFontFileHost],
  'connect-src': [
    "'self'",
    `https://*.${serviceDomain}`,
    `https://*.${serviceDomainEU}`,
    `https://*.${storageDomain}`,
    `wss://*.${serviceDomain}:*`,
    `wss://*.${serviceDomainEU}:*`,
  ],
};

/** What the app's own pages may load. Sent as a header and written into each page. */
export const CONTENT_POLICY = Object.entries(directives)
  .map(([name, sources]) => `${name} ${sources.join(' ')}`)
  .join('; ');
