import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { parseAddress } from '@common/sign-in/address';
import { download as downloadInSession } from '@main/accounts/requests/download';
import { rm } from 'node:fs/promises';

import { apiRoot } from './account-site';
import { virusFound } from './files-api';

interface DownloadOptions {
  /** The share that has arrived; null when the answer doesn't tell its length. */
  onProgress?(share: number | null): void;
  /** The size that the file must have; 0 when it isn't known. */
  expectedSize?: number;
  /** About how large it may be, for the time that it gets. */
  sizeHint?: number;
  /** The file itself is a web page. Otherwise one means that the sign-in has ended. */
  isWebPage?: boolean;
  signal?: AbortSignal;
}

type DownloadResult =
  | { ok: true; bytes: number; contentType: string | null }
  | { ok: false; error: string; status?: number; diskError?: unknown };

const SHORTEST_LIMIT_MS = 600_000;
const SLOWEST_BYTES_PER_MS = 64;
const STALL_MS = 60_000;

type Outcome = Awaited<ReturnType<typeof downloadInSession>>;

/** Writes a file of the service to the disk, in the account's own session. Never rejects. */
export async function download(
  account: AccountRecord,
  address: string,
  path: string,
  options: DownloadOptions = {},
): Promise<DownloadResult> {
  const { onProgress, expectedSize = 0, sizeHint = 0, isWebPage = false, signal } = options;
  const url = downloadAddress(account, address);
  if (!url) return failure('Lumivane gave a download address this app could not read.');
  if (url.protocol !== 'https:') {
    return failure(
      'Lumivane gave a download address that is not secure, so the file was not downloaded.',
    );
  }
  const largest = Math.max(expectedSize, sizeHint);
  const outcome = await downloadInSession({
    accountUuid: account.uuid,
    url: url.href,
    path,
    accepts: (head) => refusalOf(head, isWebPage) === null,
    follows: isSecure,
    onProgress: (received, whole) => onProgress?.(whole && Math.min(1, received / whole)),
    timeoutMs: Math.max(SHORTEST_LIMIT_MS, Math.ceil(largest / SLOWEST_BYTES_PER_MS)),
    stallMs: STALL_MS,
    signal,
  });
  if (outcome.kind !== 'saved') return failureOf(outcome, isWebPage);

  const { bytes, head } = outcome;
  const problem = sizeProblem(bytes, expectedSize, head.headers);
  if (!problem) return { ok: true, bytes, contentType: contentTypeOf(head.headers) };
  await rm(path, { force: true }).catch(() => undefined);
  return failure(problem);
}

const failure = (error: string, status?: number): DownloadResult => ({
  ok: false,
  error,
  ...(status !== undefined && { status }),
});

const isSecure = (address: string): boolean => parseAddress(address)?.protocol === 'https:';

/** Viewing addresses may name a host of the service that the account has no session on. */
export function downloadAddress(account: AccountRecord, address: string): URL | null {
  const root = parseAddress(apiRoot(account));
  const base = root?.href;
  if (!URL.canParse(address, base)) return null;
  const url = new URL(address, base);
  const isForeign = root && url.host !== root.host;
  const isView = /[?&]action=viewFile(?:&|$)/.test(url.search);
  return isForeign && isView ? new URL(`${url.pathname.slice(1)}${url.search}`, root) : url;
}

type Head = Extract<Outcome, { kind: 'not-accepted' }>['head'];

function refusalOf({ status, headers }: Head, isWebPage: boolean): DownloadResult | null {
  if (status === 401 || status === 403) {
    return failure('Lumivane refused the download. Check you can still see this file.', status);
  }
  if (status < 200 || status > 299) return failure(`The download failed (${status}).`, status);
  if (virusFound(headers)) {
    return failure(
      'Lumivane flagged this file as containing a virus, so it was not downloaded.',
      status,
    );
  }
  if (!isWebPage && headers['content-type']?.toLowerCase().startsWith('text/html')) {
    return failure(
      'Lumivane sent a web page instead of the file. Sign in to the site again in this app, then click Edit File.',
      status,
    );
  }
  return null;
}

function failureOf(
  outcome: Exclude<Outcome, { kind: 'saved' }>,
  isWebPage: boolean,
): DownloadResult {
  switch (outcome.kind) {
    case 'not-accepted':
      return refusalOf(outcome.head, isWebPage) ?? failure('The download failed.');
    case 'unwritable':
      return {
        ok: false,
        error: `The file could not be saved: ${messageOf(outcome.error)}`,
        diskError: outcome.error,
      };
    case 'redirected':
      return failure(
        URL.canParse(outcome.address)
          ? 'The download was redirected to an address that is not secure.'
          : 'The download was redirected somewhere unreadable.',
      );
    case 'timed-out':
      return failure('The download took too long.');
    case 'stalled':
      return failure('The download stalled.');
    case 'unsent':
      return failure(outcome.message);
    case 'failed':
      return failure(
        outcome.during === 'answer' ? outcome.message : `The download failed: ${outcome.message}`,
      );
    default:
      return failure('The connection closed during the download.');
  }
}

function sizeProblem(
  bytes: number,
  expectedSize: number,
  headers: Readonly<Record<string, string>>,
): string | null {
  // Of a compressed answer the length is told as it travelled.
  const announced = headers['content-encoding'] ? 0 : Number(headers['content-length']) || 0;
  if (announced && bytes !== announced) return 'The download ended early.';
  return expectedSize && bytes !== expectedSize
    ? 'The file that arrived is not the size Lumivane says it is, so it was not opened. Try Edit File again.'
    : null;
}

/** Types that only say that there are bytes. */
const GENERIC_TYPE =
  /^(?:application\/(?:octet-stream|download|force-download|x-download|unknown)|binary\/octet-stream)$/;

export function contentTypeOf(headers: Readonly<Record<string, string>>): string | null {
  const type = (headers['content-type'] ?? '').replace(/;.*$/s, '').trim().toLowerCase();
  return /^[\w.+-]+\/[\w.+-]+$/.test(type) && !GENERIC_TYPE.test(type) ? type : null;
}
