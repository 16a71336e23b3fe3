import { ARCHIVE_EXTENSIONS, BLOCKED_EXTENSIONS } from './refused-extensions';

/** For a name in bytes, and for folder and name in characters. */
const MAX_PATH_LENGTH = 200;
const DEFAULT_MAX_LENGTH = 120;

/** What systems drop or nobody sees at the ends of a name: it could hide an extension. */
const EDGE = '(?:[\\s.\\u200b\\u200c\\u2060\\ufeff]|\\u200d)+';
const LEADING_EDGE = new RegExp(`^${EDGE}`);
const TRAILING_EDGE = new RegExp(`${EDGE}$`);

// eslint-disable-next-line no-control-regex
const FORBIDDEN = /[\u0000-\u001f\u007f<>:"/\\|?*]/g;

/** Windows opens a device for these, whatever their extension. */
const DEVICE = /^(?:con|conin\$|conout\$|prn|aux|nul|com\d|lpt\d)$/i;

/** They turn the text after them around, and could make a name in a question read as another. */
const DIRECTION_MARKS = /[\u202a-\u202e\u2066-\u2069]/g;

export const withoutDirectionMarks = (name: string): string => name.replace(DIRECTION_MARKS, '');

/** The project is given only where the name alone would fit two files. */
export const nameWithProject = ({
  name,
  projectName,
}: {
  name: string;
  projectName: string | null;
}): string => (projectName ? `${name} (${projectName})` : name);

/** In lower case and without the dot; empty when there is none. */
export function extensionOf(name: string | null | undefined): string {
  const shown = (name ?? '').replace(TRAILING_EDGE, '');
  const dot = shown.lastIndexOf('.');
  return dot > 0 ? shown.slice(dot + 1).toLowerCase() : '';
}

type Editability = { ok: true } | { ok: false; reason: 'blocked' | 'archive'; extension: string };

/** Whether a file may be opened in whatever app the system has for it. */
export function editability(name: string | null | undefined): Editability {
  const extension = extensionOf(name);
  if (BLOCKED_EXTENSIONS.has(extension)) return { ok: false, reason: 'blocked', extension };
  if (ARCHIVE_EXTENSIONS.has(extension)) return { ok: false, reason: 'archive', extension };
  return { ok: true };
}

/** A name that every system takes, as close to the given one as can be. */
export function safeFileName(
  given: string | null | undefined,
  { maxLength = DEFAULT_MAX_LENGTH }: { maxLength?: number } = {},
): string {
  const clean =
    (given ?? '').replace(FORBIDDEN, '_').replace(LEADING_EDGE, '').replace(TRAILING_EDGE, '') ||
    'file';
  const isDevice = DEVICE.test(clean.replace(/\..*$/s, '').trimEnd());
  const name = isDevice ? `_${clean}` : clean;
  const extension = extensionOf(name);
  const suffix = extension && name.slice(-extension.length - 1);
  const stem = name.slice(0, name.length - suffix.length);
  return `${cutStem(stem, suffix, maxLength)}${suffix}`;
}

const byteLength = (text: string): number => Buffer.byteLength(text);

function cutStem(stem: string, suffix: string, maxLength: number): string {
  const mostCharacters = Math.max(8, maxLength - [...suffix].length);
  const mostBytes = Math.max(8, MAX_PATH_LENGTH - byteLength(suffix));
  let kept = '';
  let bytes = 0;
  for (const character of [...stem].slice(0, mostCharacters)) {
    bytes += byteLength(character);
    if (bytes > mostBytes) break;
    kept += character;
  }
  return kept.replace(/[\s.]+$/, '') || 'file';
}

/** Older programs refuse long paths, so a deep folder gets shorter names. */
export function fileNameWithinPathLimit(folder: string, name: string, separator = '/'): string {
  const room = MAX_PATH_LENGTH - `${folder.replace(/[/\\]+$/, '')}${separator}`.length;
  return safeFileName(name, { maxLength: Math.max(16, Math.min(DEFAULT_MAX_LENGTH, room)) });
}
