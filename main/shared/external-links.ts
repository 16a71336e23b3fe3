import { LINK_SCHEME } from '@common/document-editor/links';
import { shell } from 'electron';
import { log, loggableUrl } from './logger';

const ALLOWED_SCHEMES = new Set(['http:', 'https:', 'mailto:']);

/** Opens the address outside the app when its scheme is harmless; `source` names the asking place. */
export function openExternalSafe(url: string, source: string): boolean {
  if (!mayOpen(url, source)) return false;
  shell.openExternal(url).catch((error: unknown) => {
    log('WARN', 'UrlSafety', 'The system did not open an address', {
      error: String(error),
      source,
    });
  });
  return true;
}

/** Completes when the system has taken the address. */
export async function openExternalSafeAsync(url: string, source: string): Promise<void> {
  if (!mayOpen(url, source)) throw new Error('refused by the scheme allowlist');
  await shell.openExternal(url);
}

function mayOpen(url: string, source: string): boolean {
  const scheme = URL.canParse(url) ? new URL(url).protocol : undefined;
  if (scheme && ALLOWED_SCHEMES.has(scheme)) return true;
  const isOwn = scheme === `${LINK_SCHEME}:`;
  log('WARN', 'UrlSafety', 'Refused to open an address outside the allowed schemes', {
    scheme,
    url: isOwn ? `${LINK_SCHEME}://[redacted]` : loggableUrl(url),
    source,
  });
  return false;
}
