import { BUILD_CONFIG } from '@common/build-config';

/** Values by parameter name, written as text. Missing ones are left out. */
type QueryValues = object;

const { centralAuthHost, feedStorage } = BUILD_CONFIG;

const WITHOUT_ACCOUNT: readonly string[] = [
  `https://${centralAuthHost}/launchpad/v1/token.json`,
  `https://${centralAuthHost}/launchpad/v1/token/migrate.json`,
  `${feedStorage}/latest-linux.json`,
];
const APP_LOGIN = '/launchpad/v1/login.json?appAuth=true';

/** Central addresses belong to no site, so no account's session or token goes there. */
export function goesWithoutAccount(address: string): boolean {
  return WITHOUT_ACCOUNT.includes(address) || address.includes(APP_LOGIN);
}

/** A full address stays as it is; a path continues the endpoint. */
export function joinToEndpoint(address: string, apiEndPoint: string | null): string {
  if (!apiEndPoint || /^https?:\/\//i.test(address)) return address;
  return `${apiEndPoint.replace(/\/$/, '')}/${address.replace(/^\//, '')}`;
}

export function withQuery(address: string, values: QueryValues): string {
  const given = Object.entries(values).filter(([, value]) => value != null);
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString();
  if (!query) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${query}`;
}

export function isSameOrigin(address: string, other: string | null): boolean {
  if (!other || !URL.canParse(address) || !URL.canParse(other)) return false;
  return new URL(address).origin === new URL(other).origin;
}
