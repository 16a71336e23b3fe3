import type { AttachmentUploadResult, UploadErrorCode } from '@common/attachments/records';
import { durationMsToMinutes } from '@common/time/minutes-text';

type Failure = Extract<AttachmentUploadResult, { ok: false }>;

const SENTENCES = {
  'unknown-token': 'That file is no longer available. Add it again.',
  busy: 'That file is already uploading.',
  'refused-url':
    'Lumivane gave an upload address this app does not trust, so the file was not sent.',
  cancelled: 'Cancelled.',
  changed: 'The file changed after it was added. Remove it and add it again.',
  unreadable: 'The file could not be read. Check it still exists, then retry.',
} satisfies Partial<Record<UploadErrorCode, string>>;

export function failure(code: keyof typeof SENTENCES): Failure {
  return { ok: false, code, error: SENTENCES[code] };
}

export function networkFailure(error: string): Failure {
  return { ok: false, code: 'network', error };
}

export function timeoutFailure(timeoutMs: number): Failure {
  const minutes = Math.max(1, durationMsToMinutes(timeoutMs));
  const unit = minutes === 1 ? 'minute' : 'minutes';
  const error = `The upload took longer than ${minutes} ${unit} and was stopped.`;
  return { ok: false, code: 'timeout', error };
}

export function storageRefusal(status: number, storageCode: string | null): Failure {
  const detail = storageCode ? `${status} ${storageCode}` : status;
  const error = `The file storage refused the upload (${detail}).`;
  return { ok: false, code: 'http', error, status };
}
