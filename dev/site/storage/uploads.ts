import { createHash } from 'node:crypto';
import { api } from '../api/routing';
import { refused, storageFull } from '../api/answers';
import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { SITE_HOSTS } from '../server/hosts';
import type { PendingFile } from '../world/records';

const BUCKET = 'lumivane-uploads';
const VALID_SECONDS = 15 * 60;

/** Not a secret: nothing but this local storage believes its signatures. */
function signatureOf(ref: string, expires: string): string {
  return createHash('sha256').update(`${ref}:${expires}`).digest('hex');
}

function uploadAddress({ ref, name }: PendingFile, now: Date): string {
  const address = new URL(
    `https://${SITE_HOSTS.storage}/${BUCKET}/${ref}/${encodeURIComponent(name)}`,
  );
  const expires = String(Math.floor(now.getTime() / 1000) + VALID_SECONDS);
  address.searchParams.set('X-Amz-Algorithm', 'AWS4-HMAC-SHA256');
  address.searchParams.set('X-Amz-Expires', expires);
  address.searchParams.set('X-Amz-SignedHeaders', 'host');
  address.searchParams.set('X-Amz-Signature', signatureOf(ref, expires));
  return address.href;
}

function storageError(status: number, code: string, message: string): SiteReply {
  return {
    status,
    headers: { 'Content-Type': 'application/xml' },
    body: `<?xml version="1.0" encoding="UTF-8"?>
<Error><Code>${code}</Code><Message>${message}</Message></Error>`,
  };
}

function storeBytes({ world, url, params, upload, headers }: SiteRequest): SiteReply {
  const ref = params.ref ?? '';
  const expires = url.searchParams.get('X-Amz-Expires') ?? '';
  const pending = world.pendingFiles.get(ref);
  if (!pending || url.searchParams.get('X-Amz-Signature') !== signatureOf(ref, expires)) {
    return storageError(403, 'SignatureDoesNotMatch', 'The signature does not fit the request');
  }
  if (Number(expires) * 1000 < world.now().getTime()) {
    return storageError(403, 'AccessDenied', 'Request has expired');
  }
  pending.content = upload;
  pending.contentType = headers['content-type'];
  return { headers: { ETag: `"${upload?.name}"`, 'Access-Control-Allow-Origin': '*' } };
}

export const uploadRoutes: SiteRoute[] = [
  api(
    'GET',
    '/projects/api/v1/pendingfiles/presignedurl.json',
    ({ world, installation, person, url }) => {
      const name = url.searchParams.get('fileName');
      const size = Number(url.searchParams.get('fileSize'));
      if (!name || !(size >= 0)) return refused(400, 'fileName and fileSize are needed');
      if (size > installation.settings.storageLeftBytes) return storageFull();
      const pending = world.files.announceUpload(person, name, size);
      return { body: { ref: pending.ref, url: uploadAddress(pending, world.now()) } };
    },
  ),
  api('GET', '/projects/api/v3/files/available.json', ({ installation }) => ({
    body: { available: { bytes: installation.settings.storageLeftBytes } },
  })),
  {
    host: 'storage',
    method: 'PUT',
    path: `/${BUCKET}/:ref/:name`,
    access: 'open',
    answer: storeBytes,
  },
  {
    host: 'storage',
    method: 'OPTIONS',
    path: `/${BUCKET}/*`,
    access: 'open',
    answer: () => ({
      status: 204,
      headers: {
        'Access-Control-Allow-Origin': '*',
        'Access-Control-Allow-Methods': 'PUT',
        'Access-Control-Allow-Headers': '*',
      },
    }),
  },
];
