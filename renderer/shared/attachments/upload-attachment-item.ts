import type {
  AttachmentItem,
  AttachmentUploadResult,
  UploadRequest,
} from '@common/attachments/records';
import { messageOf } from '@common/errors/message-of';
import type { ApiErrorDetails } from '@common/requests/records';
import { isRecord } from '@common/values/is-record';
import type { AccountClient } from '@shared/api/api-client';

/** Sends everything to the account that the file was added with. */
export type AttachmentClient = Pick<AccountClient, 'account' | 'get'>;

/** The main process's part: it alone reads and sends the files. */
export interface AttachmentTransport {
  upload(request: UploadRequest): Promise<AttachmentUploadResult>;
  cancel?(token: string): unknown;
  release?(tokens: string[]): unknown;
}

interface UploadOptions {
  item: AttachmentItem;
  client: AttachmentClient;
  transport: Pick<AttachmentTransport, 'upload'>;
  /** What a cancelled upload still learns changes nothing any more. */
  isCancelled: () => boolean;
  /** Whether a file too large for the site's storage fails at once. */
  checkStorage?: boolean;
}

/** Uploads a file and tells in its item how that goes and ends; never throws. */
export async function uploadAttachmentItem({
  item,
  client,
  transport,
  isCancelled,
  checkStorage = true,
}: UploadOptions): Promise<AttachmentItem> {
  Object.assign(item, { status: 'uploading', loaded: 0, ref: null, error: '' });
  const outcome =
    client.account.uuid === item.accountUuid
      ? await upload({ item, client, transport, isCancelled, checkStorage })
      : 'This file was added on another account.';
  if (outcome === null || isCancelled()) return item;
  if (typeof outcome === 'string') return Object.assign(item, { status: 'failed', error: outcome });
  return Object.assign(item, { status: 'done', loaded: item.size, ref: outcome.ref });
}

/** The file's reference, the sentence that tells what went wrong, or null when it was cancelled. */
async function upload({
  item: { name, size, token },
  client,
  transport,
  isCancelled,
  checkStorage,
}: UploadOptions): Promise<{ ref: string } | string | null> {
  if (checkStorage) {
    const bytesLeft = await readStorageLeft(client);
    if (bytesLeft !== null && size > bytesLeft) {
      return 'Not enough file storage left on this Lumivane site.';
    }
    if (isCancelled()) return null;
  }

  let address: unknown;
  try {
    const query = { fileName: name, fileSize: size };
    const path = '/projects/api/v1/pendingfiles/presignedurl.json';
    address = (await client.get(path, query, null, false)).response;
  } catch (error) {
    return addressFailure(name, error);
  }
  if (isCancelled()) return null;
  const { url, ref } = isRecord(address) ? address : {};
  if (typeof url !== 'string' || !url || typeof ref !== 'string' || !ref) {
    return "Lumivane didn't return an upload address.";
  }

  const result = await transport
    .upload({ token, url })
    .catch((error: unknown): AttachmentUploadResult => ({
      ok: false,
      code: 'network',
      error: messageOf(error) || 'The upload failed.',
    }));
  return result.ok ? { ref } : uploadFailure(name, result);
}

/** Null when it isn't known, which holds no upload back. */
async function readStorageLeft(client: AttachmentClient): Promise<number | null> {
  try {
    const path = '/projects/api/v3/files/available.json';
    const { response } = await client.get(path, undefined, null, false);
    const { available } = isRecord(response) ? response : {};
    const bytes = isRecord(available) ? available.bytes : null;
    return typeof bytes === 'number' && Number.isFinite(bytes) ? bytes : null;
  } catch {
    return null;
  }
}

function addressFailure(name: string, error: unknown): string {
  const { status } = (isRecord(error) ? error : {}) as ApiErrorDetails;
  if (status === 401 || status === 403) {
    return 'Lumivane refused: you may not have permission to upload files here.';
  }
  console.warn('No upload address:', { status, error: messageOf(error) });
  return status
    ? `Couldn't upload ${name}. Try again in a moment.`
    : `Couldn't upload ${name}. Check your connection and try again.`;
}

function uploadFailure(
  name: string,
  { code, error, status }: Extract<AttachmentUploadResult, { ok: false }>,
): string | null {
  if (code === 'cancelled') return null;
  if (code !== 'network' && code !== 'http') return error || 'The upload failed.';
  console.warn('Upload failed:', { status, error });
  return code === 'network'
    ? `Couldn't upload ${name}. Check your connection and try again.`
    : `The file storage refused ${name}. Try again in a moment.`;
}
