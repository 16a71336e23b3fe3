/** They would keep the service's pages from running inside the app's views. */
const RESTRICTED_RESPONSE_HEADERS = new Set([
  'content-security-policy',
  'content-security-policy-report-only',
  'x-content-security-policy',
  'x-webkit-csp',
  'x-frame-options',
  'cross-origin-embedder-policy',
  'cross-origin-opener-policy',
  'cross-origin-resource-policy',
]);

/** An answer for the request hook: empty when there is nothing to take out. */
export function withoutRestrictiveHeaders(headers: Record<string, string[]> | undefined): {
  responseHeaders?: Record<string, string[]>;
} {
  const all = Object.entries(headers ?? {});
  const kept = all.filter(([name]) => !RESTRICTED_RESPONSE_HEADERS.has(name.toLowerCase()));
  return kept.length === all.length ? {} : { responseHeaders: Object.fromEntries(kept) };
}
