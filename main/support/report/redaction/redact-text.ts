import { BUILD_CONFIG } from '@common/build-config';
import { escapeForPattern } from '@common/values/escape-for-pattern';
import { isSensitiveKey } from './sensitive-keys';
import { withoutSiteHosts } from './site-hosts';

export const REDACTED = '[redacted]';

export interface RedactOptions {
  homeDir?: string;
  /** Names and hosts of the person's accounts; with them go the hosts of all sites. */
  privateWords?: readonly string[];
}

type Rule = (text: string) => string;

/**
 * Nobody writes words this long: it is an image, a key or a page's whole state. What follows looks at
 * each word from several places, and would need the square of its length.
 */
const ENDLESS_WORD = /[^\s"'<>{}[\](),;&]{2049,}/g;

/** The folder as it is, with slashes, and as it stands inside JSON text. */
function homeFolderRule(homeDir: string): Rule {
  if (homeDir.length <= 3) return (text) => text;
  const spellings = [homeDir, homeDir.replace(/\\/g, '/'), homeDir.replace(/\\/g, '\\\\')];
  const longestFirst = [...new Set(spellings)].sort((a, b) => b.length - a.length);
  const pattern = new RegExp(longestFirst.map(escapeForPattern).join('|'), 'gi');
  return (text) => text.replace(pattern, '~');
}

function privateWordsRule(words: readonly string[] | undefined): Rule {
  if (!words) return (text) => text;
  if (!words.length) return (text) => withoutSiteHosts(text, REDACTED);
  const longestFirst = [...words].sort((a, b) => b.length - a.length).map(escapeForPattern);
  const pattern = new RegExp(`(?<![\\p{L}\\d])(?:${longestFirst.join('|')})(?![\\p{L}\\d])`, 'gu');
  return (text) => withoutSiteHosts(text.replace(pattern, REDACTED), REDACTED);
}

/** The prefixes that the service gives its tokens, then a version and a body of letters and digits. */
export function serviceTokenRule(prefixes: readonly string[]): Rule {
  if (!prefixes.length) return (text) => text;
  const names = prefixes.map(escapeForPattern).join('|');
  const pattern = new RegExp(`(?<!\\w)(?:${names})[._-](?:v?\\d+[._-])?([\\w+/=-]{12,})`, 'gi');
  return (text) =>
    text.replace(pattern, (token: string, body: string) =>
      /[a-z]/i.test(body) && /\d/.test(body) ? REDACTED : token,
    );
}

const UUID = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi;

function isSecretLike(run: string): boolean {
  const rest = run.replace(UUID, '').replace(/^[-_]+|[-_]+$/g, '');
  const count = (pattern: RegExp) => rest.match(pattern)?.length ?? 0;
  return rest.length >= 24 && count(/[a-z]/gi) >= 2 && count(/\d/g) >= 2 && count(/\//g) <= 2;
}

/** In this order; each works on what the one before has left. */
const RULES: readonly Rule[] = [
  // The folders named after people.
  (text) =>
    text.replace(/([a-z]:[\\/]+(?:Users|Documents and Settings)[\\/]+)[^\\/\s"']+/gi, '$1<user>'),
  (text) => text.replace(/(\/(?:Users|home)\/)[^/\s"']+/g, '$1<user>'),
  // A header's whole value.
  (text) =>
    text.replace(
      /(?<!\w)((?:proxy-)?authorization|(?:set-)?cookie|x-api-key|x-auth-token|x-[cx]srf-token)(\s*[:=]\s*)(?:"[^"]*"|[^"\n]*)/gi,
      `$1$2${REDACTED}`,
    ),
  (text) => text.replace(/(?<!\w)(Bearer|Basic|Token|Digest)\s+[\w.~+/=-]{6,}/g, `$1 ${REDACTED}`),
  (text) => text.replace(/(?<!\w)eyJ[\w-]{5,}\.[\w-]{5,}\.[\w-]{5,}/g, REDACTED),
  serviceTokenRule(BUILD_CONFIG.tokenPrefixes),
  // Addresses keep scheme, host and path.
  (text) =>
    text.replace(
      /(?<!\w)([a-z][a-z\d+.-]{0,40}:\/\/)([^\s"'<>/?#@]*@)?([^\s"'<>?#]*)(\?[^\s"'<>#]*)?(#[^\s"'<>]*)?/gi,
      (_all, scheme: string, user?: string, rest = '', query?: string, fragment?: string) =>
        scheme +
        (user ? '[credentials]@' : '') +
        rest +
        (query ? `?${REDACTED}` : '') +
        (fragment ? `#${REDACTED}` : ''),
    ),
  (text) =>
    text.includes('?')
      ? text.replace(
          /(?<!\w)((?:[a-z\d-]{1,63}\.){1,10}[a-z]{2,}(?::\d+)?(?:\/[^\s"'<>?#]*)?)\?(?!\[redacted\])[^\s"'<>#]+/gi,
          `$1?${REDACTED}`,
        )
      : text,
  // Members of JSON text. The last value of a text that was cut may lack its end.
  (text) =>
    text.replace(
      /"([a-z_][\w-]*)"(\s*:\s*)"[^"\\]*(?:\\.[^"\\]*)*("|\\?$)/gi,
      (member: string, name: string, colon: string, end: string) =>
        isSensitiveKey(name) ? `"${name}"${colon}"${REDACTED}${end && '"'}` : member,
    ),
  // The same inside a text of JSON text, where each quote has a backslash.
  (text) =>
    text.replace(
      /\\"([a-z_][\w-]*)\\"(\s*:\s*)\\"(?:[^"\\]|\\\\(?:\\\\|\\"|[^"\\])|\\[^"\\])*(\\"|\\*$)/gi,
      (member: string, name: string, colon: string, end: string) =>
        isSensitiveKey(name) ? `\\"${name}\\"${colon}\\"${REDACTED}${end && '\\"'}` : member,
    ),
  // Between quotes a password may have blanks.
  (text) =>
    text.replace(
      /(?<!\w)(token|apikey|password|passwd|pwd|secret|code|session|sessionid|sid|lv-auth|auth|signature|sig|jwt|(?:access|refresh|id|auth|[cx]srf)[_-]?token|api[_-]?key|client[_-]?secret)(\s*[=:]\s*)(?:(")[^"\n]*"?|'[^'\n]*'|[^\s"&;,]+)/gi,
      (_all, name: string, sign: string, quote = '') => name + sign + quote + REDACTED + quote,
    ),
  (text) =>
    text.replace(
      /(?<![\p{L}\w.%+-])[\p{L}\w.%+-]+(?:@|%40)(?:[\p{L}\d-]{1,63}\.){1,10}\p{L}{2,}/gu,
      '[email]',
    ),
  (text) => text.replace(/[a-z\d+/_-]{24,}={0,2}/gi, (run) => (isSecretLike(run) ? REDACTED : run)),
];

/** The text without what could identify the person or open their account. */
export function redactText(text: string, options?: RedactOptions): string;
export function redactText(text: unknown, options?: RedactOptions): string | null | undefined;
export function redactText(
  text: unknown,
  { homeDir = '', privateWords }: RedactOptions = {},
): string | null | undefined {
  if (text === null || text === undefined) return text;
  const start = String(text).replace(ENDLESS_WORD, REDACTED);
  const rules = [homeFolderRule(homeDir), privateWordsRule(privateWords), ...RULES];
  return rules.reduce((left, rule) => rule(left), start);
}
