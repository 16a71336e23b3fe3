import type { AccountRecord } from '@common/accounts/records';
import { isWebPage } from '@common/requests/is-web-page';
import { pathSegment } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { performRequest } from '@main/accounts/requests/perform-request';

import { apiRoot } from './account-site';
import { toFileRecord, type FileRecord } from './file-record';

type Headers = Readonly<Record<string, string>>;

export interface JsonReply {
  ok: boolean;
  /** 0: no answer. */
  status: number;
  /** Null for an answer that is no JSON. */
  data: unknown;
  headers: Headers;
  error: string | null;
  /** A write without an answer may have arrived all the same. */
  maybeSaved: boolean;
}

interface RequestOptions {
  method?: string;
  json?: unknown;
  timeoutMs?: number;
}

interface RequestFailure {
  ok: false;
  status: number;
  error: string | null;
}

/** Sends one of the editor's requests in the account's own session. Never rejects. */
export async function requestJson(
  account: AccountRecord,
  path: string,
  { method = 'GET', json, timeoutMs }: RequestOptions = {},
): Promise<JsonReply> {
  const root = apiRoot(account);
  if (!root) {
    const error = 'The account has no installation address.';
    return { ok: false, status: 0, data: null, headers: {}, error, maybeSaved: false };
  }
  const reply = await performRequest({
    accountUuid: account.uuid,
    url: new URL(path.replace(/^\//, ''), root).href,
    method,
    headers: { Accept: 'application/json', 'LV-Timer': 'true' },
    ...(json !== undefined && { body: { kind: 'json', text: JSON.stringify(json) } }),
    timeoutMs,
  });
  const { status, headers, body, error = null, maybeSaved = false } = reply;
  const ok = status >= 200 && status <= 299 && !isWebPage(body);
  return { ok, status, data: parseJson(body), headers, error, maybeSaved };
}

const fieldsOf = (data: unknown): Record<string, unknown> => (isRecord(data) ? data : {});

/** The service's clock, which may differ from the computer's. */
export const serverNowOf = ({ date }: Headers): number => Date.parse(date ?? '') || Date.now();

export function virusFound(headers: Headers): boolean {
  const found = (headers['x-amz-meta-virus-found'] ?? '').trim().toLowerCase();
  return !['', 'false', 'no'].includes(found);
}

type FileReply =
  { ok: true; file: FileRecord; virusFound: boolean; serverNow: number } | RequestFailure;

/** Without a version, the newest. */
export async function getFile(
  account: AccountRecord,
  fileId: string,
  { version, timeoutMs }: { version?: number | null; timeoutMs?: number } = {},
): Promise<FileReply> {
  const include = 'users,permissions,projects';
  const query = new URLSearchParams({ fromDocumentEditor: 'true', include });
  if (version) query.set('version', String(version));
  const path = `projects/api/v3/files/${pathSegment(fileId)}.json?${query}`;
  const { ok, status, error, data, headers } = await requestJson(account, path, { timeoutMs });
  if (!ok) return { ok, status, error };
  const { file, included } = fieldsOf(data);
  const record = toFileRecord(file, included);
  if (!record) return { ok: false, status, error: 'Lumivane returned no file.' };
  return {
    ok,
    file: { ...record, version: version || record.latestVersion },
    virusFound: virusFound(headers),
    serverNow: serverNowOf(headers),
  };
}

type LocksReply =
  | {
      ok: true;
      /** The latest locked first. */
      files: FileRecord[];
      serverNow: number;
      /** There were more than could be looked through. */
      inconclusive: boolean;
    }
  | (RequestFailure & { files: FileRecord[]; serverNow: number | null });

/** The computer's clock, by which the service is asked, may be this far off. */
const CLOCK_SLACK_MS = 900_000;

/** The files that the account's own user has locked within a time. */
export async function recentLocksBy(
  account: AccountRecord,
  windowMs: number,
  { maxPages = 4 }: { maxPages?: number } = {},
): Promise<LocksReply> {
  const userId = String(account.account.user.id);
  const files: FileRecord[] = [];
  let serverNow: number | null = null;
  let hasMore = false;
  for (let page = 1; page <= maxPages; page += 1) {
    const path = `projects/api/v3/files.json?${locksQuery(windowMs, page)}`;
    const { ok, status, error, data, headers } = await requestJson(account, path);
    if (!ok) return { ok, status, error, files, serverNow };
    serverNow ??= serverNowOf(headers);
    const since = serverNow - windowMs;
    const answer = fieldsOf(data);
    for (const file of Array.isArray(answer.files) ? answer.files : []) {
      const record = toFileRecord(file, answer.included);
      if (record?.lockedBy === userId && lockTime(record) >= since) files.push(record);
    }
    hasMore = fieldsOf(fieldsOf(answer.meta).page).hasMore === true;
    if (!hasMore) break;
  }
  files.sort((one, other) => lockTime(other) - lockTime(one));
  return { ok: true, files, serverNow: serverNow ?? Date.now(), inconclusive: hasMore };
}

function locksQuery(windowMs: number, page: number): URLSearchParams {
  const query = new URLSearchParams({
    lockedOnly: 'true',
    skipExternalFiles: 'true',
    projectType: 'all',
    include: 'users,projects',
    pageSize: '250',
    page: String(page),
  });
  if (Number.isFinite(windowMs)) {
    const since = new Date(Date.now() - windowMs - CLOCK_SLACK_MS).toISOString();
    query.set('updatedAfter', since.replace(/\.\d+Z$/, 'Z'));
  }
  return query;
}

/** Not a number, and so never late enough, without a time that can be read. */
const lockTime = ({ lockedAt }: FileRecord): number => Date.parse(lockedAt ?? '');

export const lockFile = (account: AccountRecord, fileId: string): Promise<JsonReply> =>
  requestJson(account, `projects/api/v3/files/${pathSegment(fileId)}/lock.json`, { method: 'PUT' });

export const unlockFile = (account: AccountRecord, fileId: string): Promise<JsonReply> =>
  requestJson(account, `projects/api/v3/files/${pathSegment(fileId)}/unlock.json`, {
    method: 'PUT',
  });

/** Asks where the bytes of a new version can be sent, and under which reference they then lie. */
export async function presignUpload(
  account: AccountRecord,
  fileName: string,
  fileSize: number,
): Promise<{ ok: true; url: string; ref: string } | RequestFailure> {
  const query = new URLSearchParams({ fileName, fileSize: String(fileSize) });
  const path = `projects/api/v1/pendingfiles/presignedurl.json?${query}`;
  const { ok, status, error, data } = await requestJson(account, path);
  const { url, ref } = fieldsOf(data);
  if (ok && typeof url === 'string' && url && typeof ref === 'string' && ref) {
    return { ok, url, ref };
  }
  return { ok: false, status, error: error ?? 'No upload address from Lumivane.' };
}

/** Makes uploaded bytes the file's newest version. */
export function createVersion(
  account: AccountRecord,
  fileId: string,
  pendingFileRef: string,
  { categoryId, description = '' }: { categoryId?: string | null; description?: string } = {},
): Promise<JsonReply> {
  const fileversion = {
    pendingFileRef,
    description,
    ...(categoryId && { 'category-id': categoryId }),
  };
  return requestJson(account, `files/${pathSegment(fileId)}.json`, {
    method: 'POST',
    json: { fileversion },
  });
}
