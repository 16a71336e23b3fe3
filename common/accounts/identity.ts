import type { AccountQuery, AccountRecord } from './records';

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
