import type { AccountSite } from '@common/accounts/records';
import { accountIn, type ServiceAccount } from '@common/service/account-json';
import { isIdSet } from '@common/service/ids';
import { personIn, type ServicePerson } from '@common/service/me-json';
import { isLumivaneHost } from '@common/sign-in/hosts';
import { textOf } from '@common/values/text-of';

/** Null for a text that can't be an address. */
function siteAddress(text: string): string | null {
  const withScheme = /^https?:\/\//i.test(text) ? text : `https://${text}`;
  const address = withScheme.endsWith('/') ? withScheme : `${withScheme}/`;
  return URL.canParse(address) ? address : null;
}

/**
 * Where the site says that it lies. The service's own hosts may name any place; a host of somebody
 * else only itself, or it could pass for a site that it isn't.
 */
function namedAddress(text: string, host: string): string | null {
  const address = siteAddress(text);
  if (!address) return null;
  return isLumivaneHost(host) || new URL(address).hostname === host ? address : null;
}

/** Reads who is signed in where from the site's "me.json" and "account.json". */
export function readAccountSite(
  replies: { me: unknown; account: unknown },
  { host, baseUrl }: { host: string; baseUrl: string },
): AccountSite {
  const person: ServicePerson = personIn(replies.me) ?? {};
  const site: ServiceAccount = accountIn(replies.account) ?? {};
  const installationId = isIdSet(site.id) ? site.id : person.installationId;
  if (!isIdSet(installationId) || !isIdSet(person.id)) {
    throw new Error('Could not determine installation or user id from the session');
  }
  const url = namedAddress(textOf(site.URL), host) ?? `${baseUrl}/`;
  const region = textOf(site.awsRegion).toLowerCase().startsWith('eu') ? 'EU' : 'US';
  return {
    installation: {
      id: installationId,
      name: textOf(site.companyname) || host,
      url,
      apiEndPoint: url,
      region,
      code: textOf(site.code),
    },
    user: {
      id: person.id,
      firstName: textOf(person['first-name']),
      lastName: textOf(person['last-name']),
      email: textOf(person['email-address']),
      avatar: textOf(person['avatar-url']),
    },
    EU: region === 'EU',
  };
}
