import type { AccountRecord } from '@common/accounts/records';
import { parseAddress, segmentPattern } from '@common/sign-in/address';

/** A link with the account whose site it lies on. */
export interface AccountLink {
  url: string;
  accountUuid: string;
}

const MAX_LINK_LENGTH = 2048;
const HAS_SCHEME = /^[a-z][a-z\d+.-]*:\/\//i;

/** Pages that sign people in and out are not for opening from a clipboard. */
const SIGN_IN_SEGMENT = segmentPattern([
  'launchpad',
  'samlauth',
  'saml',
  'sso',
  'oauth',
  'login',
  'logout',
  'signin',
  'signout',
  'signup',
]);

/** The text without surrounding blanks when it may be a link, else null. */
export function linkCandidate(text: string): string | null {
  const candidate = text.trim();
  const isShort = candidate.length > 0 && candidate.length <= MAX_LINK_LENGTH;
  return isShort && !/\s/.test(candidate) ? candidate : null;
}

/** The https origins of the account's site. */
export function accountOrigins({ account }: AccountRecord): string[] {
  const { url, apiEndPoint } = account?.installation ?? {};
  const origins = [url, apiEndPoint].flatMap((address) => {
    const parsed = parseAddress(address);
    return parsed?.protocol === 'https:' ? parsed.origin : [];
  });
  return [...new Set(origins)];
}

/** The link that the text is, when it lies on an account's site; the current account goes first. */
export function matchAccountLink(
  text: string,
  accounts: readonly AccountRecord[],
  currentAccountUuid: string | null,
): AccountLink | null {
  const candidate = linkCandidate(text);
  const link = parseAddress(
    candidate && HAS_SCHEME.test(candidate) ? candidate : `https://${candidate}`,
  );
  if (!candidate || !link || !mayOpen(link)) return null;
  const owners = accounts
    .filter((account) => account.uuid && accountOrigins(account).includes(link.origin))
    .map(({ uuid }) => uuid);
  const accountUuid = owners.find((uuid) => uuid === currentAccountUuid) ?? owners[0];
  return accountUuid ? { url: link.href, accountUuid } : null;
}

function mayOpen({ protocol, username, password, pathname }: URL): boolean {
  if (protocol !== 'https:' || username || password) return false;
  try {
    return !SIGN_IN_SEGMENT.test(decodeURIComponent(pathname));
  } catch {
    return false;
  }
}
