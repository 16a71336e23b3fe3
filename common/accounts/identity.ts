import type { AccountQuery, AccountRecord, AccountSite } from './records';

/** The same account, though perhaps a newer record of it. */
export function isSameAccount(a: AccountRecord | null, b: AccountRecord | null): boolean {
  return (a?._id ?? null) === (b?._id ?? null) && (a?.uuid ?? null) === (b?.uuid ?? null);
}

/** Only the first id given counts, the person on the site before the session and the document. */
export function singleIdQuery({ legacyUuid, uuid, _id }: AccountQuery): AccountQuery | null {
  if (legacyUuid) return { legacyUuid };
  if (uuid) return { uuid };
  return _id ? { _id } : null;
}

/** Tells a person on a site, whatever session they have there. */
export function legacyUuidOf({
  installation,
  user,
}: Pick<AccountSite, 'installation' | 'user'>): string {
  return `${installation.id}_${user.id}`;
}

/** Records of older versions can lack the text, whose ids tell as much, and even those. */
export function isAccountOfPerson(stored: AccountRecord, legacyUuid: string): boolean {
  const { installation, user }: Partial<AccountSite> = stored.account ?? {};
  if (stored.legacyUuid === legacyUuid) return true;
  return !!installation && !!user && legacyUuidOf({ installation, user }) === legacyUuid;
}
