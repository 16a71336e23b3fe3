const LONGEST_PLAIN_TEXT = 200;

/**
 * The form of an address that a log record may carry. Keeps origin and path of a web address and
 * drops user part, query and fragment, where sign-in codes and tokens travel. Of any other address
 * only the scheme stays, since its whole rest can be private (a mail address, a sign-in callback).
 * Text that is no address is cut before its first "?" or "#" and to 200 characters.
 */
export function loggableUrl(address: string | null | undefined): string {
  const text = address ?? '';
  if (!URL.canParse(text)) return (text.split(/[?#]/, 1)[0] ?? '').slice(0, LONGEST_PLAIN_TEXT);
  const url = new URL(text);
  const isWebAddress = url.protocol === 'http:' || url.protocol === 'https:';
  return isWebAddress ? url.origin + url.pathname : `${url.protocol}[redacted]`;
}
