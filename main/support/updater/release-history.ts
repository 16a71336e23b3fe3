import { BUILD_CONFIG } from '@common/build-config';
import type { ReleaseEntry } from '@common/updates/records';
import { compare, isValid } from '@common/updates/versions';
import { isRecord } from '@common/values/is-record';
import { net } from 'electron';

const TIME_LIMIT_MS = 5000;

/** The releases after the running version, up to the offered one; null when there is nothing to tell. */
export async function fetchReleaseHistory(
  channel: string,
  running: string,
  offered: string,
): Promise<ReleaseEntry[] | null> {
  const address = `${BUILD_CONFIG.feedStorage}/releases/history/${encodeURIComponent(channel)}.json`;
  try {
    const answer = await net.fetch(address, {
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
      cache: 'no-store',
    });
    return answer.status === 200 ? releasesBetween(await answer.json(), running, offered) : null;
  } catch {
    return null;
  }
}

export function releasesBetween(
  history: unknown,
  running: string,
  offered: string,
): ReleaseEntry[] | null {
  if (!Array.isArray(history)) return null;
  const entries = history.filter(isRecord).flatMap(({ version, name, body, date, prerelease }) => {
    if (typeof version !== 'string' || !isValid(version)) return [];
    if (compare(version, running) <= 0 || compare(version, offered) > 0) return [];
    const text = (value: unknown) => (typeof value === 'string' ? value : '');
    const entry = { version, name: text(name), body: text(body), date: text(date) };
    return [{ ...entry, prerelease: prerelease === true }];
  });
  return entries.length ? entries : null;
}
