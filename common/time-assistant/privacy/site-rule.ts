import { cleanText, lowerText } from './clean-text';
import { readableHost } from './readable-host';

export interface SiteRule {
  /** As the user typed it. */
  entry: string;
  host: string | null;
  /** What a browser's title is searched for. */
  terms: string[];
}

const HAS_SCHEME = /^[a-z][a-z\d+.-]*:\/\//;
const LOOKS_LIKE_HOST = /^[^\s/]+\.(?:[\p{L}\p{M}]{2,}|xn--[a-z\d-]+)(?:[/:?#].*)?$/u;
/** As in "example.co.uk". */
const SECOND_LEVEL_LABELS = ['co', 'com', 'org', 'net', 'gov', 'ac', 'edu'];
const SHORTEST_NAME = 3;

/** What a blocked site's entry stands for: an address, or words of its titles. */
export function siteRule(value: unknown): SiteRule | null {
  const entry = cleanText(value);
  if (!entry) return null;
  const text = lowerText(entry);
  const host = HAS_SCHEME.test(text) || LOOKS_LIKE_HOST.test(text) ? hostOf(text) : null;
  if (!host) return { entry, host: null, terms: [text.replace(/\s+/g, ' ')] };
  const shown = readableHost(host);
  return { entry, host, terms: [...new Set([shown, nameOf(shown) ?? shown])] };
}

/** The host of an address, without a leading "www"; null when it has none. */
export function hostOf(address: string): string | null {
  const text = address.toLowerCase();
  try {
    const { hostname } = new URL(HAS_SCHEME.test(text) ? text : `https://${text}`);
    return hostname.replace(/^www\./, '') || null;
  } catch {
    return null;
  }
}

/** Titles say "Example" where the address says "example.com". */
function nameOf(host: string): string | null {
  const [name = '', second = '', third] = host.split('.');
  const labels = host.split('.').length;
  const isUnderCountry =
    labels === 3 && SECOND_LEVEL_LABELS.includes(second) && third?.length === 2;
  return (labels === 2 || isUnderCountry) && name.length >= SHORTEST_NAME ? name : null;
}
