import type { AttachmentUploadResult } from '@common/attachments/records';
import { isWebPage } from '@common/requests/is-web-page';
import { log } from '@main/shared/logger';
import { session, type ClientRequest } from 'electron';
import { send } from '../requests/send';
import { readContent } from './read-content';
import type { Registration } from './registered-files';
import { streamFile, type FileOutcome } from './stream-file';
import { failure, networkFailure, storageRefusal, timeoutFailure } from './upload-results';

/** In memory and without cookies: the address alone gives the right to upload. */
const UPLOAD_PARTITION = 'lv-attachment-upload';
const PROGRESS_INTERVAL_MS = 250;
/** When no byte has left for so long, though there are more, the line is dead. */
const STALL_MS = 60_000;
/** Enough of the storage's error answer to hold its code. */
const MAX_ERROR_BYTES = 4096;
/** Files this large or larger stay out of the memory where that is possible. */
const STREAMED_BYTES = 8_388_608;

interface FileSending {
  url: string;
  host: string;
  headers: Record<string, string>;
  timeoutMs: number;
  stallMs?: number;
  signal: AbortSignal;
  onProgress(loaded: number): void;
}

export async function sendFile(
  file: Registration,
  sending: FileSending,
): Promise<AttachmentUploadResult> {
  const { signal, stallMs = STALL_MS } = sending;
  const line = new AbortController();
  let stall: NodeJS.Timeout | undefined;
  const onProgress = (loaded: number): void => {
    clearTimeout(stall);
    if (loaded < file.size) stall = setTimeout(() => line.abort(), stallMs);
    sending.onProgress(loaded);
  };
  const watched = { ...sending, onProgress, signal: AbortSignal.any([signal, line.signal]) };
  onProgress(0);
  const outcome = (await sendInPieces(file, watched)) ?? (await sendWhole(file, watched));
  clearTimeout(stall);
  const isDead = outcome.kind === 'stopped' && !signal.aborted;
  const result = resultOf(isDead ? { kind: 'stalled' } : outcome, sending);
  if (result.ok) sending.onProgress(file.size);
  return result;
}

/** Null when the file is small, or when only Electron's own requests may find the storage. */
async function sendInPieces(
  { content, size }: Registration,
  sending: FileSending,
): Promise<FileOutcome | null> {
  if (content.kind !== 'path' || size < STREAMED_BYTES) return null;
  const { url, host } = sending;
  const proxy = await session.fromPartition(UPLOAD_PARTITION).resolveProxy(url);
  if (proxy === 'DIRECT') {
    let sent = 0;
    const timer = followProgress(() => sent, sending.onProgress);
    const onProgress = (loaded: number): void => {
      sent = loaded;
    };
    const outcome = await streamFile({ ...sending, ...content, size, onProgress });
    clearInterval(timer);
    if (outcome) return outcome;
  }
  const message = 'A large file is uploaded from memory';
  log('INFO', 'AttachmentUpload', message, { host, size, isDirect: proxy === 'DIRECT' });
  return null;
}

async function sendWhole(file: Registration, sending: FileSending): Promise<FileOutcome> {
  const { url, headers, timeoutMs, signal, onProgress } = sending;
  const bytes = await readContent(file);
  if (signal.aborted) return { kind: 'stopped' };
  if (typeof bytes === 'string') return { kind: bytes };
  let timer: NodeJS.Timeout | undefined;
  const outcome = await send({
    url,
    method: 'PUT',
    headers,
    body: bytes,
    partition: UPLOAD_PARTITION,
    withCookies: false,
    redirect: 'refuse',
    cache: 'no-store',
    timeoutMs,
    maxAnswerBytes: MAX_ERROR_BYTES,
    signal,
    onStart: (request) => {
      timer = followProgress(() => uploadedBytes(request, file.size), onProgress);
    },
  });
  clearInterval(timer);
  return outcome;
}

function uploadedBytes(request: ClientRequest, size: number): number {
  const { started, current } = request.getUploadProgress();
  return started ? Math.min(Math.max(current, 0), size) : 0;
}

function followProgress(
  loadedNow: () => number,
  onProgress: (loaded: number) => void,
): NodeJS.Timeout {
  let told = 0;
  return setInterval(() => {
    const loaded = loadedNow();
    if (loaded === told) return;
    told = loaded;
    onProgress(loaded);
  }, PROGRESS_INTERVAL_MS);
}

function resultOf(outcome: FileOutcome, { host, timeoutMs }: FileSending): AttachmentUploadResult {
  switch (outcome.kind) {
    case 'answered': {
      const { status, body } = outcome.answer;
      const text = body.toString('utf8');
      if (status >= 200 && status <= 299 && !isWebPage(text)) return { ok: true, status };
      const code = /<Code>([^<]{1,80})<\/Code>/.exec(text)?.[1] ?? null;
      log('WARN', 'AttachmentUpload', 'S3 refused an upload', { host, status, code });
      return storageRefusal(status, code);
    }
    case 'unsent':
      return networkFailure(`The upload could not start: ${outcome.message}`);
    case 'failed':
      return networkFailure(
        outcome.during === 'answer' ? outcome.message : `The upload failed: ${outcome.message}`,
      );
    case 'cut':
    case 'too-large':
      return networkFailure('The connection closed before S3 answered.');
    case 'redirected':
      return networkFailure(
        'The file storage redirected the upload elsewhere, so it was not sent.',
      );
    case 'stalled':
      return networkFailure('The upload stopped moving. Check your connection, then retry.');
    case 'timed-out':
      return timeoutFailure(timeoutMs);
    case 'stopped':
      return failure('cancelled');
    case 'changed':
    case 'unreadable':
      return failure(outcome.kind);
  }
}
