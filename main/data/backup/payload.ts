import type { BackupSummary } from '@common/backup/records';
import { isRecord } from '@common/values/is-record';
import type { Cookie } from 'electron';

import type { DocumentFields } from '../documents/document';

export interface StoredCookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  secure: boolean;
  httpOnly: boolean;
  hostOnly: boolean;
  sameSite: Cookie['sameSite'];
  /** Absent for a session cookie. */
  expirationDate?: number;
}

/** Everything that the app keeps on the computer. */
export interface BackupPayload {
  documents: DocumentFields[];
  cookiesByAccount: Record<string, StoredCookie[]>;
  /** Bytes in Base64 by relative path. */
  files: Record<string, string>;
}

export function describe({ documents, cookiesByAccount, files }: BackupPayload): BackupSummary {
  const count = (type: string): number =>
    documents.filter((document) => document['type'] === type).length;
  return {
    accounts: count('account'),
    timers: count('timer'),
    documents: documents.length,
    cookies: Object.values(cookiesByAccount).flat().length,
    files: Object.keys(files).length,
  };
}

/** Reads what a file holds; null when the documents are missing. */
export function payloadOf(value: unknown): BackupPayload | null {
  if (!isRecord(value)) return null;
  const { documents, cookiesByAccount, files } = value;
  if (!Array.isArray(documents) || !documents.every(isRecord)) return null;
  return {
    documents,
    cookiesByAccount: Object.fromEntries(
      entriesOf(cookiesByAccount).map(([accountUuid, cookies]) => [
        accountUuid,
        Array.isArray(cookies) ? cookies.filter(isRecord).flatMap(cookieOf) : [],
      ]),
    ),
    files: Object.fromEntries(
      entriesOf(files).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
    ),
  };
}

function entriesOf(value: unknown): [string, unknown][] {
  return isRecord(value) ? Object.entries(value) : [];
}

const SAME_SITE: readonly Cookie['sameSite'][] = ['unspecified', 'no_restriction', 'lax', 'strict'];

function cookieOf(value: Record<string, unknown>): StoredCookie[] {
  const { name, value: content, domain, path, expirationDate } = value;
  if (typeof name !== 'string' || typeof content !== 'string' || typeof domain !== 'string') {
    return [];
  }
  return [
    {
      name,
      value: content,
      domain,
      path: typeof path === 'string' && path !== '' ? path : '/',
      secure: value['secure'] === true,
      httpOnly: value['httpOnly'] === true,
      hostOnly: value['hostOnly'] === true,
      sameSite: SAME_SITE.find((one) => one === value['sameSite']) ?? 'unspecified',
      ...(typeof expirationDate === 'number' && { expirationDate }),
    },
  ];
}
