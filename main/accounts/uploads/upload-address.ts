import { BUILD_CONFIG } from '@common/build-config';
import { UNKNOWN_TYPE } from './file-types';

const REGION = '[a-z]{2}(?:-gov)?-[a-z]+-\\d';
const STORAGE_HOST = new RegExp(
  '^(?:[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?\\.)?' +
    `s3(?:-external-1|-accelerate|[-.]${REGION}|\\.dualstack\\.${REGION})?` +
    `\\.${BUILD_CONFIG.storageDomain.replaceAll('.', '\\.')}$`,
);

type AddressCheck = { ok: true; host: string } | { ok: false; reason: string; host: string | null };

/** Files go only to a presigned address of the service's storage. */
export function checkUploadUrl(address: string): AddressCheck {
  if (!URL.canParse(address)) return { ok: false, reason: 'not a URL', host: null };
  const url = new URL(address);
  const host = url.hostname.toLowerCase();
  const reason = refusalOf(url, host);
  return reason ? { ok: false, reason, host } : { ok: true, host };
}

function refusalOf({ protocol, username, password, port, searchParams }: URL, host: string) {
  if (protocol !== 'https:') return 'not https';
  if (username || password) return 'credentials in URL';
  // The scheme's own port reads as empty.
  if (port) return 'unexpected port';
  if (!STORAGE_HOST.test(host)) return 'not an S3 host';
  const isSigned = searchParams.get('X-Amz-Signature') || searchParams.get('Signature');
  return isSigned ? null : 'not a presigned URL';
}

/** The headers that the address is signed for; the storage refuses an upload with others. */
export function uploadHeaders(
  address: string,
  fileType: string | null | undefined,
  callerType?: string | null,
): Record<string, string> {
  const { searchParams } = new URL(address);
  const signed = searchParams.get('X-Amz-SignedHeaders')?.toLowerCase().split(';');
  const isOlderForm = !signed && !searchParams.get('X-Amz-Signature');
  const usedType = callerType && !signed?.includes('content-type') ? callerType : fileType;
  return {
    'Content-Type': usedType || UNKNOWN_TYPE,
    ...((isOlderForm || signed?.includes('x-amz-acl')) && { 'X-Amz-Acl': 'public-read' }),
  };
}

/** A minute, and a second more for every 64 KiB; two hours at most. */
export function uploadTimeoutMs(size: number): number {
  return Math.min(60_000 + Math.ceil(size / 65_536) * 1000, 7_200_000);
}
