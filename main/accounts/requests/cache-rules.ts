import type { ApiRequest } from '@common/requests/records';

interface CacheRule {
  name: string;
  path: RegExp;
  lifetimeMs: number;
}

const CACHEABLE: readonly CacheRule[] = [
  { name: 'projects', path: /\/projects\/api\/v3\/projects\.json$/, lifetimeMs: 120_000 },
  { name: 'tasklists', path: /\/projects\/\d+\/tasklists\.json$/, lifetimeMs: 120_000 },
  { name: 'tasklist-tasks', path: /\/tasklists\/\d+\/tasks\.json$/, lifetimeMs: 60_000 },
  {
    name: 'people',
    path: /\/projects\/api\/v3\/assignees\/available\.json$/,
    lifetimeMs: 120_000,
  },
];

/** Sign-in, profile and time change from outside the app, or tell who somebody is. */
const NEVER_CACHED =
  /\/(?:launchpad|me|account|authenticate|login|logout|timers?|time|time_entries|timelogs?)(?=\/|\.json|$)/i;

/** Any other request may change what is stored. */
export function isRead(method: string): boolean {
  return ['GET', 'HEAD', 'OPTIONS'].includes(method.toUpperCase());
}

/** How long the answer to a request may be given again; null for most. */
export function ruleFor(
  request: Pick<ApiRequest, 'accountUuid' | 'url' | 'method' | 'bearer'>,
): CacheRule | null {
  const { accountUuid, url, method = 'GET', bearer } = request;
  if (!accountUuid || bearer || method.toUpperCase() !== 'GET' || !URL.canParse(url)) return null;
  const { protocol, pathname } = new URL(url);
  if (protocol !== 'https:' && protocol !== 'http:') return null;
  if (NEVER_CACHED.test(pathname)) return null;
  return CACHEABLE.find(({ path }) => path.test(pathname)) ?? null;
}
