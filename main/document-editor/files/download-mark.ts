import { parseWebAddress } from '@common/sign-in/address';
import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';

const run = promisify(execFile);
const MARK_LIMIT_MS = 10_000;

type Mark = { ok: true; skipped?: true } | { ok: false; error: string };

/**
 * Tells the system that a file came from the internet, so that it and the file's app take the same
 * care as with a browser's download.
 */
export async function markFromInternet(
  path: string,
  { hostUrl = '' }: { hostUrl?: string } = {},
): Promise<Mark> {
  try {
    switch (process.platform) {
      case 'win32':
        await writeFile(`${path}:Zone.Identifier`, zoneMark(hostUrl));
        return { ok: true };
      case 'darwin':
        await run(
          '/usr/bin/xattr',
          ['-w', 'com.apple.quarantine', quarantineMark(Date.now()), path],
          { timeout: MARK_LIMIT_MS },
        );
        return { ok: true };
      default:
        return { ok: true, skipped: true };
    }
  } catch (error) {
    // The program's exit code counts as well.
    const code = error instanceof Error && 'code' in error ? error.code : null;
    return { ok: false, error: code == null ? 'could not mark the file' : String(code) };
  }
}

/** The mark of Windows, with the site and none of the page's address. */
export function zoneMark(hostUrl: string): string {
  const origin = parseWebAddress(hostUrl)?.origin;
  const lines = ['[ZoneTransfer]', 'ZoneId=3', ...(origin ? [`HostUrl=${origin}/`] : [])];
  return lines.map((line) => `${line}\r\n`).join('');
}

export function quarantineMark(now: number): string {
  return `0081;${Math.floor(now / 1000).toString(16)};Lumivane Desktop;`;
}
