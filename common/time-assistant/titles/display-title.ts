import { escapeForPattern } from '../../values/escape-for-pattern';
import { extractTitle } from './title-patterns';

/** Without the counters and marks that apps put around a title. */
export function normalizeTitle(title: string | null | undefined): string {
  return (title ?? '')
    .replace(/^\(\d+\)\s*/, '')
    .replace(/^\[\d+\]\s*/, '')
    .replace(/[*•]\s*$/, '')
    .trim();
}

/** The short title that is shown for an activity. */
export function cleanDisplayTitle(
  title: string | null | undefined,
  appName?: string | null,
  appId?: string | null,
  domain?: string | null,
): string {
  if (!title) return '';
  const extracted = extractTitle(title, appId, domain);
  if (extracted) return extracted;
  const name = appName && escapeForPattern(appName);
  const plain = normalizeTitle(title);
  const shown = name ? plain.replace(new RegExp(`[-·|—–]\\s*${name}\\s*$`, 'i'), '') : plain;
  return shown.trim() || title.trim();
}

/** The host of an address; null for a text that is none. */
export function extractDomain(address: string | null | undefined): string | null {
  if (!address) return null;
  // Addresses begin with a scheme, behind any run of blanks and control characters.
  // eslint-disable-next-line no-control-regex
  const isAddress = /^[\x00-\x20]*[a-z][a-z\d+.-]*:/i.test(address.replace(/[\t\n\r]/g, ''));
  return isAddress && URL.canParse(address) ? new URL(address).hostname : null;
}
