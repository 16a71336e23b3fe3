import type { AttachmentUploadResult } from '@common/attachments/records';
import { log } from '@main/shared/logger';
import type { ClientRequest } from 'electron';
import { send, type Outcome } from '../requests/send';
import { failure, networkFailure, storageRefusal, timeoutFailure } from './upload-results';

/** In memory and without cookies: the address alone gives the right to upload. */
const UPLOAD_PARTITION = 'lv-attachment-upload';
const PROGRESS_INTERVAL_MS = 250;
/** Enough of the storage's error answer to hold its code. */
const MAX_ERROR_BYTES = 4096;

interface FileSending {
  url: string;
  host: string;
  headers: Record<string, string>;
  bytes: Buffer;
  timeoutMs: number;
  signal: AbortSignal;
  onProgress(loaded: number): void;
}

export async function sendFile(sending: FileSending): Promise<AttachmentUploadResult> {
  const { url, headers, bytes, timeoutMs, signal, onProgress } = sending;
  let timer: NodeJS.Timeout | undefined;
  onProgress(0);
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
      timer = followProgress(request, bytes.length, onProgress);
    },
  });
  clearInterval(timer);
  const result = resultOf(outcome, sending);
  if (result.ok) onProgress(bytes.length);
  return result;
}

function followProgress(
  request: ClientRequest,
  size: number,
  onProgress: (loaded: number) => void,
): NodeJS.Timeout {
  let told = 0;
  return setInterval(() => {
    const { started, current } = request.getUploadProgress();
    const loaded = Math.min(Math.max(current, 0), size);
    if (!started || loaded === told) return;
    told = loaded;
    onProgress(loaded);
  }, PROGRESS_INTERVAL_MS);
}

function resultOf(outcome: Outcome, { host, timeoutMs }: FileSending): AttachmentUploadResult {
  switch (outcome.kind) {
    case 'answered': {
      const { status, body } = outcome.answer;
      if (status >= 200 && status <= 299) return { ok: true, status };
      const code = /<Code>([^<]{1,80})<\/Code>/.exec(body.toString('utf8'))?.[1] ?? null;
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
    case 'timed-out':
    case 'stalled':
      return timeoutFailure(timeoutMs);
    case 'stopped':
      return failure('cancelled');
  }
}
