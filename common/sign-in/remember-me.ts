import { parseWebAddress, segmentPattern } from './address';

export const TOKEN_HAND_OVER = segmentPattern(['launchpad/tokenauth']);

const PARAMETER = 'rememberMe';

/** Whether the hand-over of a sign-in to its site lacks the flag that makes the session last. */
export function needsRememberMe(address: string): boolean {
  const url = parseWebAddress(address);
  if (!url || !TOKEN_HAND_OVER.test(url.pathname) || !url.searchParams.get('code')) return false;
  const values = url.searchParams.getAll(PARAMETER);
  return values.length !== 1 || values[0] !== 'true';
}

/** Leaves every other parameter exactly as it is written: the service signs some of them. */
export function withRememberMe(address: string): string {
  if (!needsRememberMe(address)) return address;
  const url = new URL(address);
  const others = url.search
    .slice(1)
    .split('&')
    .filter((part) => part !== '' && nameOf(part) !== PARAMETER);
  url.search = [...others, `${PARAMETER}=true`].join('&');
  return url.href;
}

/** Undefined for a name that can't be decoded; its part stays as it is. */
function nameOf(part: string): string | undefined {
  const name = part.split('=', 1)[0] ?? '';
  try {
    return decodeURIComponent(name.replaceAll('+', ' '));
  } catch {
    return undefined;
  }
}
