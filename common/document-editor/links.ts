import { parseAddress } from '../sign-in/address';

/** The scheme that the operating system hands to this app. */
export const LINK_SCHEME = 'lumivane';

const prefix = `${LINK_SCHEME}://`;
const TARGET = 'document-editor';

/** In characters, without the blanks around it. */
export const MAX_URL_LENGTH = 2048;

interface EditLink {
  kind: 'edit';
  /** The installation's host, with its port if it has one. */
  host: string;
  fileId: string;
  /** Null for the newest. */
  version: number | null;
  /** The service's user that the link is meant for. */
  userId: string | null;
}

/** The older form names no file: it asks for the one that the user has just locked. */
interface LegacyLink {
  kind: 'legacy';
  version: number;
  region: string;
}

interface InvalidLink {
  kind: 'invalid';
  reason: string;
}

export type DocumentEditorLink = EditLink | LegacyLink | InvalidLink;

/** True for every link of the app's own scheme, sign-in callbacks included. */
export function isDocumentEditorLink(text: unknown): text is string {
  return typeof text === 'string' && text.slice(0, prefix.length).toLowerCase() === prefix;
}

/** Reads what "Edit File" in the service's web app hands over. Anybody can write such a link. */
export function parseDocumentEditorLink(text: unknown): DocumentEditorLink {
  if (typeof text !== 'string') return invalid('not a string');
  const link = text.trim();
  if (!isDocumentEditorLink(link)) return invalid('not a lumivane:// link');
  if (link.length > MAX_URL_LENGTH) return invalid('too long');
  const rest = link.slice(prefix.length);
  return rest.toLowerCase().startsWith(`${TARGET}/`) ? parseEditLink(link) : parseLegacyLink(rest);
}

const invalid = (reason: string): InvalidLink => ({ kind: 'invalid', reason });

const KEYS = ['host', 'file', 'version', 'user'];
const ID = /^[0-9]{1,15}$/;
const VERSION = /^[0-9]{1,6}$/;

function parseEditLink(link: string): EditLink | InvalidLink {
  const url = parseAddress(link);
  if (!url) return invalid('unparseable');
  if (url.hostname.toLowerCase() !== TARGET) return invalid('unknown target');
  if (url.pathname.replace(/\/+$/, '') !== '/edit') return invalid('unknown action');
  if (url.username || url.password) return invalid('credentials in link');

  const values = new Map<string, string>();
  for (const [key, value] of url.searchParams) {
    if (!KEYS.includes(key)) continue;
    if (values.has(key)) return invalid(`repeated ${key}`);
    values.set(key, value);
  }
  const host = (values.get('host') ?? '').trim().toLowerCase();
  const fileId = values.get('file') ?? '';
  const version = values.get('version');
  const userId = values.get('user') ?? null;
  if (!isSiteHost(host)) return invalid('bad host');
  if (!ID.test(fileId)) return invalid('bad file');
  if (version !== undefined && !VERSION.test(version)) return invalid('bad version');
  if (userId !== null && !ID.test(userId)) return invalid('bad user');
  return { kind: 'edit', host, fileId, version: Number(version) || null, userId };
}

const LABEL = '[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?';
const SITE_HOST = new RegExp(`^((?:${LABEL}\\.)+${LABEL})(?::[0-9]{1,5})?$`);

function isSiteHost(host: string): boolean {
  const [, name = ''] = SITE_HOST.exec(host) ?? [];
  return name !== '' && name.length <= 253;
}

/** "<anything>-<version>", or with a region behind it. */
function parseLegacyLink(rest: string): LegacyLink | InvalidLink {
  const pieces = rest
    .replace(/[?#].*$/s, '')
    .replace(/\/$/, '')
    .split('-');
  if (pieces.length < 2 || !pieces[0]) return invalid('bad legacy link');
  const last = pieces.at(-1) ?? '';
  const hasRegion = pieces.length > 2 && /^[a-z]{2,8}$/i.test(last);
  const version = (hasRegion ? pieces.at(-2) : last) ?? '';
  if (!VERSION.test(version)) return invalid('bad legacy version');
  return {
    kind: 'legacy',
    version: Number(version),
    region: hasRegion ? last.toUpperCase() : 'US',
  };
}

/** What a log record may tell of a link: nothing of the person. */
export function describeDocumentEditorLink(text: unknown): Record<string, unknown> {
  const link = parseDocumentEditorLink(text);
  if (link.kind === 'invalid') {
    return { ...link, length: typeof text === 'string' ? text.length : 0 };
  }
  if (link.kind === 'legacy') return { ...link };
  const { kind, host, fileId, version } = link;
  return { kind, host, fileId, version };
}

interface EditLinkParts {
  host: string;
  fileId: string | number;
  version?: string | number | null;
  userId?: string | number | null;
}

export function buildEditLink({ host, fileId, version, userId }: EditLinkParts): string {
  const query = new URLSearchParams({ host, file: String(fileId) });
  if (version != null) query.set('version', String(version));
  if (userId != null) query.set('user', String(userId));
  return `${prefix}${TARGET}/edit?${query}`;
}
